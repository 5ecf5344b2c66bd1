import { expect, it } from 'vitest';
import { ActionCreators, type AppAction } from '../store/ActionCreators';
import { RootReducer, type RootState } from '../store/RootReducer';
import { StoreSelectors } from '../store/StoreSelectors';
import { backActions, countBackSteps } from './backSteps';
import { cardsOf, isDrawerOpen } from './router';

const stateAfter = (...actions: AppAction[]) =>
  actions.reduce(RootReducer, RootReducer(undefined, ActionCreators.navReset('drawerStack')));
const pressBack = (state: RootState) => backActions(state).reduce(RootReducer, state);
const openLesson = ActionCreators.navToExperienceView(1, 0);
const openPhases = ActionCreators.navToExperiencePhases(1, 0, 2);

const listOpenPagesAndDialogs = (state: RootState) =>
  [
    StoreSelectors.getUiLeLibraryShowFilter(state) && 'filter',
    isDrawerOpen(state.navigation) && 'drawer',
    StoreSelectors.getUiLeLibraryShowComment(state) && 'comment',
    StoreSelectors.getUiLeLibraryShowReview(state) && 'review',
    ...cardsOf(state.navigation).map(({ routeName }) => routeName),
    ...StoreSelectors.getLeStack(state),
  ].filter(Boolean);

it('each press of the back button closes only the uppermost dialog, menu, map or page', () => {
  let state = stateAfter(
    ActionCreators.sitemapStackPush(10),
    ActionCreators.sitemapStackPush(11),
    openLesson,
    ActionCreators.uiLeLibraryShowReviewModal(true),
    ActionCreators.uiLeLibraryShowCommentModal(true),
    ActionCreators.navOpenDrawer(),
    ActionCreators.uiLeLibraryShowFilterModal(true),
  );
  const pages = ['experienceLibrary', 'experienceView', 10, 11];
  const stillOpenAfterEachPress: unknown[] = [];
  for (let pressesLeft = countBackSteps(state); pressesLeft > 0; pressesLeft -= 1) {
    state = pressBack(state);
    stillOpenAfterEachPress.push(listOpenPagesAndDialogs(state));
  }
  expect(stillOpenAfterEachPress).toEqual([
    ['drawer', 'comment', 'review', ...pages],
    ['comment', 'review', ...pages],
    ['review', ...pages],
    pages,
    ['experienceLibrary', 'experienceView', 10],
    ['experienceLibrary', 10],
  ]);
  expect(backActions(state)).toEqual([]);
});

it('if a lesson has no map, the back button on its phases page also closes the lesson page', () => {
  const state = pressBack(
    stateAfter(openLesson, openPhases, ActionCreators.uiLeSetExitFromNoSiteMap(true)),
  );
  expect(listOpenPagesAndDialogs(state)).toEqual(['experienceLibrary']);
  expect(listOpenPagesAndDialogs(pressBack(stateAfter(openLesson, openPhases)))).toEqual([
    'experienceLibrary',
    'experienceView',
  ]);
  expect(StoreSelectors.getUiLeExitFromNoSiteMap(state)).toBe(false);
});

it('in a browser, the back button leads from the journal to the library', () => {
  const state = stateAfter(ActionCreators.navToJournal());
  expect(listOpenPagesAndDialogs(pressBack(state))).toEqual(['experienceLibrary']);
});

it('on phones, the back button on the journal page leaves the app', () => {
  const state = stateAfter(ActionCreators.navToJournal());
  const leavesAppFromAnyPage = true;
  expect(backActions(state, leavesAppFromAnyPage)).toEqual([]);
});

it('on the loading screen, the back button neither leaves the app nor changes the state', () => {
  const state = RootReducer(undefined, ActionCreators.appStartup());
  // An empty list of actions would leave the app.
  expect(backActions(state)).toHaveLength(1);
  expect(pressBack(state)).toBe(state);
});
