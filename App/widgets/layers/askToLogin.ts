import { showAlert } from './showAlert';

/** Shown when a guest, who has no account, tries to use a feature that needs one. */
export const askToLogin = () =>
  void showAlert('Login required.', 'Please login to use this feature.');
