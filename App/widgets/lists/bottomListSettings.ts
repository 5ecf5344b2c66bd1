import type { ReactElement, Ref } from 'react';

export type BottomListHandle = {
  scrollToNewest: () => void;
  /** Whether the user has scrolled up, away from the newest items. */
  isScrolledUp: () => boolean;
};
/** If the user has scrolled up by more than this, a button to the newest items appears. */
export const SCROLLED_UP_DISTANCE = 300;

export type BottomListProps<Item> = {
  ref?: Ref<BottomListHandle>;
  /** Newest first. */
  items: readonly Item[];
  /** Pass the same `keyOf` and `renderItem` on each render: if one of them changes, all rows are rendered again. */
  keyOf: (item: Item) => string;
  renderItem: (item: Item) => ReactElement;
  /** Called when the oldest loaded item is almost visible, so that older ones can be loaded. */
  onLoadOlder: () => void;
  /** Shown above the oldest item. */
  header?: ReactElement;
  refreshing?: boolean;
  /** Called when the user pulls up at the bottom, to load new items. */
  onRefresh?: () => void;
};
