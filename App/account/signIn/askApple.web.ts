/** A browser has a window for it, as for every provider. */
export { askProvider as askApple } from '../../platform/signInProvider';
