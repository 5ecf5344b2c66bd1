// Every move of the navigation, as a pure function. One that has nothing to change answers the state it was given.
import type { Params } from './NavActions';
import {
  CARD_ROUTES,
  type CardRoute,
  DRAWER_STACKS,
  type DrawerStack,
  type RouteName,
  SIGN_IN_ROUTES,
  type StackName,
} from './routeNames';

/** A card, or a stack of them. A drawer's `index` is 0 while it is closed. */
export type RouteState = {
  key: string;
  routeName: string;
  params?: Params;
  index?: number;
  routes?: RouteState[];
};
/** The root holds one route: the loading screen, the sign-in cards, or a drawer with its cards in `MainApp`. */
export type NavigationState = {
  index: number;
  routes: RouteState[];
  /** How many keys were made up. None is used twice, so that no card takes over what a closed one had typed in it. */
  made: number;
};

export const isDrawer = (name: string | undefined): name is DrawerStack =>
  !!name && name in DRAWER_STACKS;

const drawerOf = ({ routes: [root] }: NavigationState) =>
  isDrawer(root?.routeName) ? root : undefined;

const stackOf = (state: NavigationState) => {
  const drawer = drawerOf(state);
  return drawer ? drawer.routes?.[0] : state.routes[0];
};

/** The cards on display, the lowest first; none on the loading screen. */
export const cardsOf = (state: NavigationState): RouteState[] => stackOf(state)?.routes ?? [];

export const isDrawerOpen = (state: NavigationState) => !!drawerOf(state)?.index;

function declares(state: NavigationState, name: RouteName) {
  const stack = stackOf(state)?.routeName;
  const names: readonly string[] =
    stack === 'MainApp' ? CARD_ROUTES : stack === 'loginStack' ? SIGN_IN_ROUTES : [];
  return names.includes(name);
}

export function moveDrawer(state: NavigationState, open: boolean): NavigationState {
  const drawer = drawerOf(state);
  if (!drawer || isDrawerOpen(state) === open) return state;
  return { ...state, routes: [{ ...drawer, index: open ? 1 : 0 }] };
}

function withCards(state: NavigationState, cards: RouteState[]): NavigationState {
  const stack = stackOf(state);
  if (!stack) return state;
  const drawer = drawerOf(state);
  const changed = { ...stack, index: cards.length - 1, routes: cards };
  return { ...state, routes: [drawer ? { ...drawer, routes: [changed] } : changed] };
}

function merged(card: RouteState, params: Params): RouteState {
  const old = card.params ?? {};
  return Object.entries(params).every(([name, value]) => name in old && old[name] === value)
    ? card
    : { ...card, params: { ...old, ...params } };
}

/** Goes back to the route's own card, or adds it. Opening a page closes the drawer. */
export function navigate(state: NavigationState, name: RouteName, params: Params): NavigationState {
  if (!declares(state, name)) return state;
  const cards = cardsOf(state);
  const at = cards.findIndex(({ key }) => key === name);
  const found = cards[at];
  if (!found) {
    return moveDrawer(withCards(state, [...cards, { key: name, routeName: name, params }]), false);
  }
  const card = merged(found, params);
  const same = card === cards.at(-1);
  return moveDrawer(same ? state : withCards(state, [...cards.slice(0, at), card]), false);
}

const addCard = (state: NavigationState, below: RouteState[], name: RouteName, params?: Params) => {
  const card = { key: `card-${state.made}`, routeName: name, params };
  return moveDrawer({ ...withCards(state, [...below, card]), made: state.made + 1 }, false);
};

export const push = (state: NavigationState, name: RouteName, params: Params): NavigationState =>
  declares(state, name) ? addCard(state, cardsOf(state), name, params) : state;

/** The page becomes the only card. */
export const resetCards = (state: NavigationState, name: CardRoute, params: Params) =>
  declares(state, name) ? addCard(state, [], name, params) : state;

/** Keeps the lowest cards, but always one. */
export function cutBack(state: NavigationState, count: number): NavigationState {
  const cards = cardsOf(state);
  return cards.length > 1 ? withCards(state, cards.slice(0, Math.max(1, count))) : state;
}

/** Takes cards away, also from below others, but never the lowest. */
export function drop(state: NavigationState, isGone: (card: RouteState) => boolean) {
  const cards = cardsOf(state);
  const left = cards.filter((card, i) => i === 0 || !isGone(card));
  return left.length < cards.length ? withCards(state, left) : state;
}

/** Everything is built afresh: cards, drawer and menu. */
export function resetRoot(state: NavigationState, stackName: StackName): NavigationState {
  const { made } = state;
  const key = `stack-${made}`;
  const cards = { index: 0, routes: [] };
  const root = isDrawer(stackName)
    ? {
        key,
        routeName: stackName,
        index: 0,
        routes: [{ key: 'MainApp', routeName: 'MainApp', ...cards }],
      }
    : { key, routeName: stackName, ...cards };
  const first = isDrawer(stackName) ? DRAWER_STACKS[stackName] : 'authSignIn';
  return addCard({ index: 0, routes: [root], made: made + 1 }, [], first);
}

export function replace(
  state: NavigationState,
  key: string,
  name: RouteName,
  params: Params,
): NavigationState {
  const cards = cardsOf(state);
  if (!declares(state, name) || !cards.some((card) => card.key === key)) return state;
  const card = { key: name, routeName: name, params };
  // Two cards of one key could not be told apart: the older one gives way.
  const others = cards.filter((other) => other.key === key || other.key !== name);
  return withCards(
    state,
    others.map((other) => (other.key === key ? card : other)),
  );
}

export function setParams(state: NavigationState, key: string, params: Params): NavigationState {
  const cards = cardsOf(state);
  const changed = cards.map((card) => (card.key === key ? merged(card, params) : card));
  return changed.some((card, i) => card !== cards[i]) ? withCards(state, changed) : state;
}

/** Nothing but the logo yet. */
export const isLoadingPage = ({ routes: [root] }: NavigationState) => !root?.routes;

/** The page with which the drawer on display started. */
export const firstPageOf = ({ routes: [root] }: NavigationState): CardRoute | undefined =>
  isDrawer(root?.routeName) ? DRAWER_STACKS[root.routeName] : undefined;
