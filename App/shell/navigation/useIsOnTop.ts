import { useRead } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';
import { cardsOf } from './router';

/** Pages below the top one stay as they are, and must not answer to what the page on top opens. */
export const useIsOnTop = (cardKey: string) =>
  useRead((state) => cardsOf(StoreSelectors.getNavigationState(state)).at(-1)?.key === cardKey);
