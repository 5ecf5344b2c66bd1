import { describe, expect, it } from 'vitest';
import { NavActions as nav } from './NavActions';
import { INITIAL_STATE, reducer } from './NavigationSlice';
import { cardsOf, isDrawerOpen, type NavigationState } from './router';

type Action = ReturnType<(typeof nav)[keyof typeof nav]>;

const after = (...actions: Action[]) => actions.reduce(reducer, INITIAL_STATE);
const home = nav.navReset('drawerStack');
const names = (state: NavigationState) => cardsOf(state).map(({ routeName }) => routeName);

describe('pages', () => {
  it.each<[string, Action[], string[]]>([
    ['none is open on the loading screen', [], []],
    ['actions are ignored on the loading screen', [nav.navToPlanner(), nav.navBack()], []],
    [
      'the sign-in page opens first if nobody is signed in',
      [nav.navResetToSignIn()],
      ['authSignIn'],
    ],
    [
      'a page that needs a sign-in does not open on the sign-in page',
      [nav.navResetToSignIn(), nav.navToPlanner()],
      ['authSignIn'],
    ],
    [
      "a change of role leaves only the new role's first page",
      [home, nav.navToSettings(), nav.navReset('drawerStack2')],
      ['timetablePage'],
    ],
    [
      'a page that is opened from another one is put on top of it',
      [home, nav.navToExperienceView(1, 0)],
      ['experienceLibrary', 'experienceView'],
    ],
    [
      'opening a page that is already open closes those above it',
      [home, nav.navToEditHubs({ Id: 1 }), nav.navToHubsSettings(), nav.navToCreateHubs()],
      ['experienceLibrary', 'hubsCreate'],
    ],
    [
      'going back closes the top page',
      [home, nav.navToHubsSettings(), nav.navBack()],
      ['experienceLibrary'],
    ],
    ['going back does not close the only page', [home, nav.navBack()], ['experienceLibrary']],
    [
      'navPopToTop closes all pages but the first',
      [home, nav.navToHubsSettings(), nav.navToHubsAddUser(), nav.navPopToTop()],
      ['experienceLibrary'],
    ],
    [
      'a page of the side menu replaces all open pages',
      [home, nav.navToHubsSettings(), nav.navToJournal()],
      ['journal'],
    ],
    [
      'a link to a lesson opens it on top of the library',
      [nav.navStartExperienceView(1, 2)],
      ['experienceLibrary', 'experienceView'],
    ],
    ['navStartPlanner leaves only the planner open', [nav.navStartPlanner()], ['planner']],
    [
      'a page can be replaced while another one covers it',
      [home, nav.navToCreateHubs(), nav.navToHubsAddUser(), nav.navToCreatedViewHubs({ Id: 1 })],
      ['experienceLibrary', 'hubsView', 'hubsAddUser'],
    ],
    [
      'replacing a page that is not open changes nothing',
      [home, nav.navToCreatedViewHubs({ Id: 1 })],
      ['experienceLibrary'],
    ],
  ])('%s', (_what, actions, expected) => {
    expect(names(after(...actions))).toEqual(expected);
  });

  it('new parameters are merged into those of an open page', () => {
    const state = after(
      home,
      nav.navPush('postsPage', { a: 1, b: 1 }),
      nav.navPush('postsPage', { b: 2 }),
    );
    expect(cardsOf(state)[1]).toMatchObject({ key: 'postsPage', params: { a: 1, b: 2 } });
    const set = reducer(state, nav.navSetParams('postsPage', { a: 3 }));
    expect(cardsOf(set)[1]?.params).toEqual({ a: 3, b: 2 });
  });

  it('a new page never gets the key of another page, even if that page is closed', () => {
    const deep = (id: string) => nav.navToForumPostsViewDeep('', 0, id);
    const state = after(home, deep('1'), deep('2'));
    const closed = cardsOf(state).map(({ key }) => key);
    const next = [nav.navBack(), deep('3'), nav.navToForumPostsView('', 0, '4')].reduce(
      reducer,
      state,
    );
    const keys = cardsOf(next).map(({ key }) => key);
    expect(new Set([...closed, ...keys]).size).toBe(5);
    expect(keys[3]).toBe('postsPage');
  });
});

describe('the side menu', () => {
  const open = nav.navOpenDrawer();
  it.each<[string, Action[], boolean]>([
    ['opens when toggled', [home, nav.navToggleDrawer()], true],
    ['closes when toggled again', [home, nav.navToggleDrawer(), nav.navToggleDrawer()], false],
    ['does not open on the sign-in page', [nav.navResetToSignIn(), nav.navToggleDrawer()], false],
    ['closes when one of its pages opens', [home, open, nav.navToJournal()], false],
    ['closes when another page opens', [home, open, nav.navToQrCodeScanner()], false],
    [
      'closes when the page that is already open is selected',
      [home, nav.navToQrCodeScanner(), open, nav.navToQrCodeScanner()],
      false,
    ],
    ['is closed after the navigation was reset', [home, open, nav.navStartPlanner()], false],
  ])('%s', (_what, actions, expected) => {
    expect(isDrawerOpen(after(...actions))).toBe(expected);
  });
});

it('an action that changes nothing returns the same state object', () => {
  const state = after(home, nav.navPush('hubsSettings', { title: 'Settings' }));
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
