import { useRead } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';
import { cardsOf } from './router';

/**
 * Whether no other page covers this page. Covered pages stay mounted, and must ignore state that is meant for the top
 * page, such as an open dialog.
 */
export const useIsOnTop = (cardKey: string) =>
  useRead((state) => cardsOf(StoreSelectors.getNavigationState(state)).at(-1)?.key === cardKey);
