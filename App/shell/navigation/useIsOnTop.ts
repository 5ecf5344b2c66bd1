import { useRead } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';
import { cardsOf } from './router';

/**
 * Covered pages stay mounted. With this, they can ignore state that is meant for the top page, such as an open dialog.
 */
export const useIsOnTop = (cardKey: string) =>
  useRead((state) => cardsOf(StoreSelectors.getNavigationState(state)).at(-1)?.key === cardKey);
