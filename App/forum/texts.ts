export const FAILED = 'Something went wrong. Please try again later.';
export const OFFLINE =
  'The forum needs a connection. What is new appears here as soon as you are online.';
