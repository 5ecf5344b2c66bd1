import { expect, it } from 'vitest';
import { NavActions as nav } from './NavActions';
import { INITIAL_STATE, reducer } from './NavigationSlice';
import { cardsOf, isDrawerOpen, type NavigationState } from './router';

type Action = ReturnType<(typeof nav)[keyof typeof nav]>;

const stateAfter = (...actions: Action[]) => actions.reduce(reducer, INITIAL_STATE);
const openLibrary = nav.navReset('drawerStack');
const routeNames = (state: NavigationState) => cardsOf(state).map(({ routeName }) => routeName);

it.each<[string, Action[], string[]]>([
  ['no page is open on the loading screen', [], []],
  ['navigation actions are ignored on the loading screen', [nav.navToPlanner(), nav.navBack()], []],
  ['navResetToSignIn opens the sign-in page', [nav.navResetToSignIn()], ['authSignIn']],
  [
    'a page for signed-in users does not open on top of the sign-in page',
    [nav.navResetToSignIn(), nav.navToPlanner()],
    ['authSignIn'],
  ],
  [
    "after a change of role, only the new role's first page is open",
    [openLibrary, nav.navToSettings(), nav.navReset('drawerStack2')],
    ['timetablePage'],
  ],
  [
    'a new page opens on top of the current page',
    [openLibrary, nav.navToExperienceView(1, 0)],
    ['experienceLibrary', 'experienceView'],
  ],
  [
    'opening a page that is already open closes the pages above it',
    [openLibrary, nav.navToEditHubs({ Id: 1 }), nav.navToHubsSettings(), nav.navToCreateHubs()],
    ['experienceLibrary', 'hubsCreate'],
  ],
  [
    'going back closes the top page',
    [openLibrary, nav.navToHubsSettings(), nav.navBack()],
    ['experienceLibrary'],
  ],
  ['going back does not close the only page', [openLibrary, nav.navBack()], ['experienceLibrary']],
  [
    'navPopToTop closes all pages but the first',
    [openLibrary, nav.navToHubsSettings(), nav.navToHubsAddUser(), nav.navPopToTop()],
    ['experienceLibrary'],
  ],
  [
    'a page that is opened from the side menu replaces all open pages',
    [openLibrary, nav.navToHubsSettings(), nav.navToJournal()],
    ['journal'],
  ],
  [
    'a link to a lesson opens the lesson on top of the library',
    [nav.navStartExperienceView(1, 2)],
    ['experienceLibrary', 'experienceView'],
  ],
  ['navStartPlanner leaves only the planner open', [nav.navStartPlanner()], ['planner']],
  [
    'a page that is covered by another page can be replaced',
    [
      openLibrary,
      nav.navToCreateHubs(),
      nav.navToHubsAddUser(),
      nav.navToCreatedViewHubs({ Id: 1 }),
    ],
    ['experienceLibrary', 'hubsView', 'hubsAddUser'],
  ],
  [
    'replacing a page that is not open changes nothing',
    [openLibrary, nav.navToCreatedViewHubs({ Id: 1 })],
    ['experienceLibrary'],
  ],
])('%s', (_what, actions, expected) => {
  expect(routeNames(stateAfter(...actions))).toEqual(expected);
});

it('when an open page gets new parameters, its other parameters stay the same', () => {
  const state = stateAfter(
    openLibrary,
    nav.navPush('postsPage', { a: 1, b: 1 }),
    nav.navPush('postsPage', { b: 2 }),
  );
  expect(cardsOf(state)[1]).toMatchObject({ key: 'postsPage', params: { a: 1, b: 2 } });
  const updated = reducer(state, nav.navSetParams('postsPage', { a: 3 }));
  expect(cardsOf(updated)[1]?.params).toEqual({ a: 3, b: 2 });
});

it('no two topics get the same page key, even if one was closed before the other opened', () => {
  const openTopic = (id: string) => nav.navToForumPostsViewDeep('', 0, id);
  const state = stateAfter(openLibrary, openTopic('1'), openTopic('2'));
  const oldKeys = cardsOf(state).map(({ key }) => key);
  const nextState = [nav.navBack(), openTopic('3'), nav.navToForumPostsView('', 0, '4')].reduce(
    reducer,
    state,
  );
  const keys = cardsOf(nextState).map(({ key }) => key);
  expect(new Set([...oldKeys, ...keys]).size).toBe(5);
  // `navToForumPostsView` uses the name of the route as the key.
  expect(keys[3]).toBe('postsPage');
});

const openMenu = nav.navOpenDrawer();
it.each<[string, Action[], boolean]>([
  ['the side menu opens when toggled', [openLibrary, nav.navToggleDrawer()], true],
  [
    'the side menu closes when toggled again',
    [openLibrary, nav.navToggleDrawer(), nav.navToggleDrawer()],
    false,
  ],
  [
    'the side menu does not open on the sign-in page',
    [nav.navResetToSignIn(), nav.navToggleDrawer()],
    false,
  ],
  [
    'the side menu closes when a new page replaces all open pages',
    [openLibrary, openMenu, nav.navToJournal()],
    false,
  ],
  [
    'the side menu closes when a new page opens on top of the current page',
    [openLibrary, openMenu, nav.navToQrCodeScanner()],
    false,
  ],
  [
    'the side menu closes when the user selects the page that is already open',
    [openLibrary, nav.navToQrCodeScanner(), openMenu, nav.navToQrCodeScanner()],
    false,
  ],
  [
    'the side menu closes when the whole navigation is reset',
    [openLibrary, openMenu, nav.navStartPlanner()],
    false,
  ],
])('%s', (_what, actions, expected) => {
  expect(isDrawerOpen(stateAfter(...actions))).toBe(expected);
});

it('if an action changes nothing, the reducer returns the same state object', () => {
  const state = stateAfter(openLibrary, nav.navPush('hubsSettings', { title: 'Settings' }));
  for (const action of [
    nav.navToHubsSettings(),
    nav.navCloseDrawer(),
    nav.navSetParams('nobody', { a: 1 }),
    nav.navPush('authSignUp'),
    nav.navToCreatedViewHubs({ Id: 1 }),
  ]) {
    expect(reducer(state, action)).toBe(state);
  }
});
