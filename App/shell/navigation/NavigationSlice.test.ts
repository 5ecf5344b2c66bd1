import { describe, expect, it } from 'vitest';
import { NavActions as nav } from './NavActions';
import { INITIAL_STATE, reducer } from './NavigationSlice';
import { cardsOf, isDrawerOpen, type NavigationState } from './router';

type Action = ReturnType<(typeof nav)[keyof typeof nav]>;

const after = (...actions: Action[]) => actions.reduce(reducer, INITIAL_STATE);
const home = nav.navReset('drawerStack');
const names = (state: NavigationState) => cardsOf(state).map(({ routeName }) => routeName);

describe('the cards', () => {
  it.each<[string, Action[], string[]]>([
    ['start empty on the loading screen', [], []],
    ['do not move before there are any', [nav.navToPlanner(), nav.navBack()], []],
    ['start with the sign-in page', [nav.navResetToSignIn()], ['authSignIn']],
    [
      'take no page that needs a sign-in',
      [nav.navResetToSignIn(), nav.navToPlanner()],
      ['authSignIn'],
    ],
    [
      "start with the role's own page",
      [home, nav.navToSettings(), nav.navReset('drawerStack2')],
      ['timetablePage'],
    ],
    [
      'grow by a page',
      [home, nav.navToExperienceView(1, 0)],
      ['experienceLibrary', 'experienceView'],
    ],
    [
      'return to an open page',
      [home, nav.navToEditHubs({ Id: 1 }), nav.navToHubsSettings(), nav.navToCreateHubs()],
      ['experienceLibrary', 'hubsCreate'],
    ],
    ['go back', [home, nav.navToHubsSettings(), nav.navBack()], ['experienceLibrary']],
    ['keep the first', [home, nav.navBack()], ['experienceLibrary']],
    [
      'go back to the first',
      [home, nav.navToHubsSettings(), nav.navToHubsAddUser(), nav.navPopToTop()],
      ['experienceLibrary'],
    ],
    [
      'make room for a page of the menu',
      [home, nav.navToHubsSettings(), nav.navToJournal()],
      ['journal'],
    ],
    [
      'open a link above its tab',
      [nav.navStartExperienceView(1, 2)],
      ['experienceLibrary', 'experienceView'],
    ],
    ['open a tab alone', [nav.navStartPlanner()], ['planner']],
    [
      'exchange one in its place',
      [home, nav.navToCreateHubs(), nav.navToHubsAddUser(), nav.navToCreatedViewHubs({ Id: 1 })],
      ['experienceLibrary', 'hubsView', 'hubsAddUser'],
    ],
    [
      'exchange nothing that is not there',
      [home, nav.navToCreatedViewHubs({ Id: 1 })],
      ['experienceLibrary'],
    ],
  ])('%s', (_what, actions, expected) => {
    expect(names(after(...actions))).toEqual(expected);
  });

  it('merge new parameters into those of an open page', () => {
    const state = after(
      home,
      nav.navPush('postsPage', { a: 1, b: 1 }),
      nav.navPush('postsPage', { b: 2 }),
    );
    expect(cardsOf(state)[1]).toMatchObject({ key: 'postsPage', params: { a: 1, b: 2 } });
    const set = reducer(state, nav.navSetParams('postsPage', { a: 3 }));
    expect(cardsOf(set)[1]?.params).toEqual({ a: 3, b: 2 });
  });

  it('never share a key, nor take that of a closed one', () => {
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

describe('the drawer', () => {
  const open = nav.navOpenDrawer();
  it.each<[string, Action[], boolean]>([
    ['is toggled', [home, nav.navToggleDrawer()], true],
    ['is toggled twice', [home, nav.navToggleDrawer(), nav.navToggleDrawer()], false],
    ['is not there while signing in', [nav.navResetToSignIn(), nav.navToggleDrawer()], false],
    ['closes with a page of the menu', [home, open, nav.navToJournal()], false],
    ['closes with a new page', [home, open, nav.navToQrCodeScanner()], false],
    [
      'closes with the page that is open already',
      [home, nav.navToQrCodeScanner(), open, nav.navToQrCodeScanner()],
      false,
    ],
    ['starts closed', [home, open, nav.navStartPlanner()], false],
  ])('%s', (_what, actions, expected) => {
    expect(isDrawerOpen(after(...actions))).toBe(expected);
  });
});

it('is the same object when nothing changes', () => {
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
