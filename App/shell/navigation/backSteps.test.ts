import { expect, it } from 'vitest';
import { type AppAction, ActionCreators as make } from '../store/ActionCreators';
import { RootReducer, type RootState } from '../store/RootReducer';
import { StoreSelectors as read } from '../store/StoreSelectors';
import { backStep, countBackSteps } from './backSteps';
import { cardsOf, isDrawerOpen } from './router';

const after = (...actions: AppAction[]) =>
  actions.reduce(RootReducer, RootReducer(undefined, make.navReset('drawerStack')));
const press = (state: RootState) => backStep(state).reduce(RootReducer, state);
const lesson = make.navToExperienceView(1, 0);
const phases = make.navToExperiencePhases(1, 0, 2);

const whatIsOpen = (state: RootState) =>
  [
    read.getUiLeLibraryShowFilter(state) && 'filter',
    isDrawerOpen(state.navigation) && 'drawer',
    read.getUiLeLibraryShowComment(state) && 'comment',
    read.getUiLeLibraryShowReview(state) && 'review',
    ...cardsOf(state.navigation).map(({ routeName }) => routeName),
    ...read.getLeStack(state),
  ].filter(Boolean);

it('each press of the back button closes only the uppermost dialog, menu, map or page', () => {
  let state = after(
    make.sitemapStackPush(10),
    make.sitemapStackPush(11),
    lesson,
    make.uiLeLibraryShowReviewModal(true),
    make.uiLeLibraryShowCommentModal(true),
    make.navOpenDrawer(),
    make.uiLeLibraryShowFilterModal(true),
  );
  const pages = ['experienceLibrary', 'experienceView', 10, 11];
  const openAfterEachPress: unknown[] = [];
  for (let pressesLeft = countBackSteps(state); pressesLeft > 0; pressesLeft -= 1) {
    state = press(state);
    openAfterEachPress.push(whatIsOpen(state));
  }
  expect(openAfterEachPress).toEqual([
    ['drawer', 'comment', 'review', ...pages],
    ['comment', 'review', ...pages],
    ['review', ...pages],
    pages,
    ['experienceLibrary', 'experienceView', 10],
    ['experienceLibrary', 10],
  ]);
  expect(backStep(state)).toEqual([]);
});

it('back closes the phases and the lesson in one step if the lesson has no map', () => {
  const state = press(after(lesson, phases, make.uiLeSetExitFromNoSiteMap(true)));
  expect(whatIsOpen(state)).toEqual(['experienceLibrary']);
  expect(whatIsOpen(press(after(lesson, phases)))).toEqual(['experienceLibrary', 'experienceView']);
  expect(read.getUiLeExitFromNoSiteMap(state)).toBe(false);
});

it('back on a page of the side menu opens the first page in a browser, and leaves the app on phones', () => {
  const state = after(make.navToJournal());
  expect(whatIsOpen(press(state))).toEqual(['experienceLibrary']);
  expect(backStep(state, true)).toEqual([]);
});

it('the back button does nothing on the loading screen', () => {
  const state = RootReducer(undefined, make.appStartup());
  expect(backStep(state)).toHaveLength(1);
  expect(press(state)).toBe(state);
});
