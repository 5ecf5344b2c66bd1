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
 * Goes back from a folder. Nested folders share one page, so the page closes only together with the outermost folder.
 */
export function folderStep(state: RootState): AppAction[] {
  const closeModals = [
    uiLeLibraryShowFilterModal(false),
    uiLeLibraryClearFilter(),
    uiLeCloseCreateFolderModal(),
  ];
  // The first press only closes the form for a new folder. Offline that form is hidden, so the folder closes at once.
  const isFormOpen = StoreSelectors.getUiLeCreateFolderModalVisible(state);
  if (isFormOpen && StoreSelectors.getAppIsOnline(state)) return closeModals;
  const isNested = StoreSelectors.getLeFolderStack(state).length > 1;
  return [...closeModals, leFolderStackPop(), ...(isNested ? [] : [navBack()])];
}

/**
 * Returns the actions for the back button; none if the system should leave the app. In a browser, a page of the side
 * menu first leads back to the role's first page: browser users expect a step back for each page they have opened.
 */
export function backStep(state: RootState, leavesFromAnyPage = !isBrowser): AppAction[] {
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
  // A lesson without a map opens its phases directly. The lesson's page is empty, so it closes together with them.
  if (page === 'experiencePhases' && StoreSelectors.getUiLeExitFromNoSiteMap(state)) {
    return [uiLeSetExitFromNoSiteMap(false), navBack(), navBack()];
  }
  if (cards.length !== 1) return [navBack()];
  const home = firstPageOf(navigation);
  return leavesFromAnyPage || !home || page === home ? [] : [navReplaceAtIndex(0, { key: home })];
}

/** How often the back button can be pressed until it leaves the app. A browser needs as many entries in its history. */
export function countBackSteps(state: RootState): number {
  let steps = 0;
  for (let current = state; ; steps += 1) {
    const next = backStep(current).reduce(RootReducer, current);
    if (next === current) return steps;
    current = next;
  }
}
