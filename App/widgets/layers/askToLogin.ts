import { showAlert } from './showAlert';

/** Shown to guests, who use the app without an account, if they try to use a feature that needs one. */
export const askToLogin = () =>
  void showAlert('Login required.', 'Please login to use this feature.');
