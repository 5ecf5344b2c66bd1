import { showAlert } from './showAlert';

/** What a guest hears who wants to write. */
export const askToLogin = () =>
  void showAlert('Login required.', 'Please login to use this feature.');
