import * as LoginSlice from '../account/LoginSlice';
import * as UserSlice from '../account/UserSlice';
import * as AssessmentSlice from '../journal/AssessmentSlice';
import * as AppSlice from './AppSlice';
import * as NavigationSlice from './navigation/NavigationSlice';
import type { RootState } from './RootReducer';

/** Puts a slice's own selector over the whole store. */
const over =
  <Key extends keyof RootState>(key: Key) =>
  <Args extends unknown[], Value>(selector: (slice: RootState[Key], ...args: Args) => Value) =>
  (state: RootState, ...args: Args): Value =>
    selector(state[key], ...args);

const app = over('app');
const assessment = over('assessment');
const login = over('login');
const navigation = over('navigation');
const user = over('user');

/** Everything that screens and flows read. What an entry answers belongs to the store: never change it. */
export const StoreSelectors = {
  /** The online test of every feature: the back end answers, and the user has not chosen to be offline. */
  getAppIsOnline: ({ app, user }: RootState) => !user.offline && app.isOnline,
  getIsDeviceOnline: app(AppSlice.Selectors.getIsOnline),
  getAppState: app(AppSlice.Selectors.getAppState),
  getAppBgActivity: app(AppSlice.Selectors.getBgActivity),
  getAppNavBarTitle: app(AppSlice.Selectors.getTitle),
  getMinAppVersion: app(AppSlice.Selectors.getMinAppVersion),
  getAppHasGMS: app(AppSlice.Selectors.getHasGMS),

  // login
  getAuthAccessToken: login(LoginSlice.Selectors.getAccessToken),
  getAuthRefreshToken: login(LoginSlice.Selectors.getRefreshToken),

  // user
  getUserOfflineSetting: user(UserSlice.Selectors.getUserOfflineSetting),

  // le

  // lecomments

  // journal

  // assessment
  getAssessmentsLoaded: assessment(AssessmentSlice.Selectors.getAssessmentsLoaded),

  // planner

  // timetable

  // ui

  // offlineChat

  // hubs

  // forum

  // navigation
  getNavigationState: navigation(NavigationSlice.Selectors.getNavigationState),
};
