import { isBrowser } from '../../platform/device';
import { ActionCreators, type AppAction } from '../store/ActionCreators';
import { RootReducer, type RootState } from '../store/RootReducer';
import { StoreSelectors } from '../store/StoreSelectors';
import { cardsOf, firstPageOf, isDrawerOpen } from './router';

const {
  leFolderStackPop,
  navBack,
  navReplaceAtIndex,
  navToggleDrawer,
  sitemapStackPop,
  uiLeCloseCreateFolderModal,
  uiLeLibraryClearFilter,
  uiLeLibraryShowCommentModal,
  uiLeLibraryShowFilterModal,
  uiLeLibraryShowReviewModal,
  uiLeSetExitFromNoSiteMap,
} = ActionCreators;

/** The card stays while folders are opened inside each other: the innermost is closed first. */
export function folderStep(state: RootState): AppAction[] {
  const tidy = [
    uiLeLibraryShowFilterModal(false),
    uiLeLibraryClearFilter(),
    uiLeCloseCreateFolderModal(),
  ];
  // Without a network the form of a new folder is out of sight: it closes with the folder.
  const isNaming = StoreSelectors.getUiLeCreateFolderModalVisible(state);
  if (isNaming && StoreSelectors.getAppIsOnline(state)) return tidy;
  const isInside = StoreSelectors.getLeFolderStack(state).length > 1;
  return [...tidy, leFolderStackPop(), ...(isInside ? [] : [navBack()])];
}

/**
 * What one press of the back button does; nothing when it is left to the system, which leaves the app. To the user of a
 * browser each page of the menu is a page further, so that there the way out leads over the first one.
 */
export function backStep(state: RootState, leavesFromAnyTab = !isBrowser): AppAction[] {
  if (StoreSelectors.getUiLeLibraryShowFilter(state)) return [uiLeLibraryShowFilterModal(false)];
  const navigation = StoreSelectors.getNavigationState(state);
  if (isDrawerOpen(navigation)) return [navToggleDrawer()];
  if (StoreSelectors.getUiLeLibraryShowComment(state)) return [uiLeLibraryShowCommentModal(false)];
  if (StoreSelectors.getUiLeLibraryShowReview(state)) return [uiLeLibraryShowReviewModal(false)];

  const cards = cardsOf(navigation);
  const page = cards.at(-1)?.routeName;
  if (page === 'experienceView' && StoreSelectors.getLeStack(state).length > 1) {
    return [sitemapStackPop()];
  }
  if (page === 'experienceFolder') return folderStep(state);
  // The lesson page only led on to these phases: it has nothing to show.
  if (page === 'experiencePhases' && StoreSelectors.getUiLeExitFromNoSiteMap(state)) {
    return [uiLeSetExitFromNoSiteMap(false), navBack(), navBack()];
  }
  if (cards.length !== 1) return [navBack()];
  const home = firstPageOf(navigation);
  return leavesFromAnyTab || !home || page === home ? [] : [navReplaceAtIndex(0, { key: home })];
}

/** How many presses there are before one leaves the app. */
export function countBackSteps(state: RootState): number {
  let steps = 0;
  for (let now = state; ; steps += 1) {
    const next = backStep(now).reduce(RootReducer, now);
    if (next === now) return steps;
    now = next;
  }
}
