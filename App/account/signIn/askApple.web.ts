/** In a browser, Apple's page opens in a window, like that of any other provider. */
export { askProvider as askApple } from '../../platform/signInProvider';
