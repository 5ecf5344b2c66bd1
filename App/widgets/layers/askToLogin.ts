import { showAlert } from './showAlert';

/** For guests who try to use a feature that needs an account. */
export const askToLogin = () =>
  void showAlert('Login required.', 'Please login to use this feature.');
