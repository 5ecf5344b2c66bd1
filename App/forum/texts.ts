export const GENERIC_ERROR = 'Something went wrong. Please try again later.';
export const OFFLINE_TEXT =
  'The forum needs a connection. What is new appears here as soon as you are online.';
