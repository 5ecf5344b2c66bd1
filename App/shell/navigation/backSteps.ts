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

/**
 * Returns the actions that go back from a folder. Nested folders share one page, so the page closes only together with
 * the outermost folder.
 */
export function folderBackActions(state: RootState): AppAction[] {
  const closeModalActions = [
    uiLeLibraryShowFilterModal(false),
    uiLeLibraryClearFilter(),
    uiLeCloseCreateFolderModal(),
  ];
  // If the form for a new folder is open, the first press closes only this form. Offline, the form is hidden, so the
  // first press closes the folder.
  const isFormOpen = StoreSelectors.getUiLeCreateFolderModalVisible(state);
  if (isFormOpen && StoreSelectors.getAppIsOnline(state)) return closeModalActions;
  const isNested = StoreSelectors.getLeFolderStack(state).length > 1;
  return [...closeModalActions, leFolderStackPop(), ...(isNested ? [] : [navBack()])];
}

/**
 * Returns the actions for the back button; an empty list if the system should leave the app. On phones, the back button
 * leaves the app from any page of the side menu. In a browser, it first returns to the role's first page, because
 * browser users expect a step back for each page that they have opened.
 */
export function backActions(state: RootState, leavesAppFromAnyPage = !isBrowser): AppAction[] {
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
  if (page === 'experienceFolder') return folderBackActions(state);
  // A lesson without a map opens its phases directly. The lesson's own page is empty then, so both pages close
  // together.
  if (page === 'experiencePhases' && StoreSelectors.getUiLeExitFromNoSiteMap(state)) {
    return [uiLeSetExitFromNoSiteMap(false), navBack(), navBack()];
  }
  if (cards.length !== 1) return [navBack()];
  const firstPage = firstPageOf(navigation);
  return leavesAppFromAnyPage || !firstPage || page === firstPage
    ? []
    : [navReplaceAtIndex(0, { key: firstPage })];
}

/**
 * Returns how often the back button can be pressed before it leaves the app. In a browser, the history needs the same
 * number of entries.
 */
export function countBackSteps(state: RootState): number {
  let count = 0;
  for (let current = state; ; count += 1) {
    const next = backActions(current).reduce(RootReducer, current);
    if (next === current) return count;
    current = next;
  }
}
