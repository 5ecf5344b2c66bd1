import type { ReactElement, Ref } from 'react';

export type BottomListHandle = {
  scrollToNewest: () => void;
  /** The newest are out of sight. */
  isAway: () => boolean;
};
/** From so far up a button leads back to them. */
export const AWAY = 300;

export type BottomListProps<Item> = {
  ref?: Ref<BottomListHandle>;
  /** The newest first. */
  items: readonly Item[];
  /** As long as these two stay the same, nothing that is there is drawn anew. */
  keyOf: (item: Item) => string;
  renderItem: (item: Item) => ReactElement;
  /** The oldest that is shown comes near. */
  onOldest: () => void;
  /** Above the oldest. */
  top?: ReactElement;
  /** A pull at the foot asks for what is new. */
  refreshing?: boolean;
  onRefresh?: () => void;
};
