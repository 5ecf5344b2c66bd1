/** In a browser, Apple's page opens in a window, like the pages of all other providers. */
export { signInWithProvider as signInWithApple } from '../../platform/signInProvider';
