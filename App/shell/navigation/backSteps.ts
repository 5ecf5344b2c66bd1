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
  const tidy = [
    uiLeLibraryShowFilterModal(false),
    uiLeLibraryClearFilter(),
    uiLeCloseCreateFolderModal(),
  ];
  // The first press only closes the form for a new folder. Offline that form is hidden, so the folder closes at once.
  const isNaming = StoreSelectors.getUiLeCreateFolderModalVisible(state);
  if (isNaming && StoreSelectors.getAppIsOnline(state)) return tidy;
  const isInside = StoreSelectors.getLeFolderStack(state).length > 1;
  return [...tidy, leFolderStackPop(), ...(isInside ? [] : [navBack()])];
}

/**
 * Returns the actions for the back button; none if the system should leave the app. In a browser, a page of the side
 * menu first leads back to the role's first page: browser users expect a step back for each page they have opened.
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
  // A lesson without a map opens its phases directly. The lesson's page is empty, so it closes together with them.
  if (page === 'experiencePhases' && StoreSelectors.getUiLeExitFromNoSiteMap(state)) {
    return [uiLeSetExitFromNoSiteMap(false), navBack(), navBack()];
  }
  if (cards.length !== 1) return [navBack()];
  const home = firstPageOf(navigation);
  return leavesFromAnyTab || !home || page === home ? [] : [navReplaceAtIndex(0, { key: home })];
}

/** How often the back button can be pressed until it leaves the app. A browser needs as many entries in its history. */
export function countBackSteps(state: RootState): number {
  let steps = 0;
  for (let now = state; ; steps += 1) {
    const next = backStep(now).reduce(RootReducer, now);
    if (next === now) return steps;
    now = next;
  }
}
