import * as LoginSlice from '../account/LoginSlice';
import * as UiCountrySlice from '../account/UiCountrySlice';
import * as UiUserSlice from '../account/UiUserSlice';
import * as UserSlice from '../account/UserSlice';
import * as AssessmentSlice from '../journal/AssessmentSlice';
import * as OfflineChatSlice from '../offline_chat/OfflineChatSlice';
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
const offlineChat = over('offlineChat');
const ui = over('ui');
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
  getAuthAccessTokenExpiryPeriod: login(LoginSlice.Selectors.getAccessTokenExpiryPeriod),
  getAuthAccessTokenExpiredDate: login(LoginSlice.Selectors.getAccessTokenExpiredDate),
  getAuthChangePasswordInProgress: login(LoginSlice.Selectors.getChangePasswordInProgress),
  getAuthErrorMessage: login(LoginSlice.Selectors.getErrorMessage),
  getAuthIsFetching: login(LoginSlice.Selectors.getIsFetching),
  getAuthRefreshToken: login(LoginSlice.Selectors.getRefreshToken),
  getAuthUsername: login(LoginSlice.Selectors.getUsername),
  getAuthResetPasswordStatus: login(LoginSlice.Selectors.getResetPasswordStatus),
  getAuthLastLoginEmail: login(LoginSlice.Selectors.getLastLoginEmail),
  getUserFeatureTier: login(LoginSlice.Selectors.getUserFeatureTier),
  getAuthGuestStatus: login(LoginSlice.Selectors.getGuestStatus),
  getAuthIsLoggedIn: login(LoginSlice.Selectors.getIsLoggedIn),
  getAuthExternalLoginAttempting: login(LoginSlice.Selectors.getExternalLoginAttempting),
  getAuthIsExternalAccount: login(LoginSlice.Selectors.getIsExternalAccount),

  // user
  getUserProfile: user(UserSlice.Selectors.getProfile),
  getUserEmail: user(UserSlice.Selectors.getEmail),
  getUserEmailConfirmed: user(UserSlice.Selectors.getEmailConfirmed),
  getUserProfileIsBusy: user(UserSlice.Selectors.getProfileIsBusy),
  getUserAll: user(UserSlice.Selectors.getAll),
  getUserListIsBusy: user(UserSlice.Selectors.getUserListIsBusy),
  getUserInviteErrorMessage: user(UserSlice.Selectors.getUserInviteErrorMessage),
  getUserRole: user(UserSlice.Selectors.getUserRole),
  getUserId: user(UserSlice.Selectors.getUserId),
  getUserOfflineSetting: user(UserSlice.Selectors.getUserOfflineSetting),
  getUserAppReviewData: user(UserSlice.Selectors.getUserAppReviewData),
  getUserLeftAppReview: user(UserSlice.Selectors.getUserLeftAppReview),
  getUserAppReviewPrompts: user(UserSlice.Selectors.getUserAppReviewPrompts),
  getUserAppReviewMinutes: user(UserSlice.Selectors.getUserAppReviewMinutes),
  getUserGroupRoles: user(UserSlice.Selectors.getGroupRoles),
  getUserCurrentGroupRoleInfo: user(UserSlice.Selectors.getCurrentGroupRoleInfo),
  getUserGroupExtId: user(UserSlice.Selectors.getUserGroupExtId),
  getUserGroupChildExtId: user(UserSlice.Selectors.getUserGroupChildExtId),
  getUserGroupRoleName: user(UserSlice.Selectors.getUserGroupRoleName),
  getUserGroupAccountId: user(UserSlice.Selectors.getUserGroupAccountId),
  getUserGroupSchoolId: user(UserSlice.Selectors.getUserGroupSchoolId),
  getUserFeatureClaims: user(UserSlice.Selectors.getFeatureClaims),
  getUserSwitchRoleIsBusy: user(UserSlice.Selectors.getSwitchRoleIsBusy),
  getUserAllAccounts: user(UserSlice.Selectors.getAllAccounts),
  getUserAccount: user(UserSlice.Selectors.getAccount),
  getUserAccountsIsBusy: user(UserSlice.Selectors.getAccountsIsBusy),
  getUserBluetoothChatAccess: user(UserSlice.Selectors.getBluetoothAccess),
  getUserShouldDownloadMedia: user(UserSlice.Selectors.getUserShouldDownloadMedia),
  getUserQrCode: user(UserSlice.Selectors.getUserQrCode),
  getNormalizedAccountName: user(UserSlice.Selectors.getNormalizedAccountName),

  // le

  // lecomments

  // journal

  // assessment
  getAssessmentsLoaded: assessment(AssessmentSlice.Selectors.getAssessmentsLoaded),

  // planner

  // timetable

  // ui
  getUiUserIsResendModalOpen: ui((ui) => UiUserSlice.Selectors.getUiUserIsResendModalOpen(ui.user)),
  getUiUserEmail: ui((ui) => UiUserSlice.Selectors.getUiUserEmail(ui.user)),
  getUiUserParentEmail: ui((ui) => UiUserSlice.Selectors.getUiUserParentEmail(ui.user)),
  getUiUserInviteSaved: ui((ui) => UiUserSlice.Selectors.getUiUserInviteSaved(ui.user)),
  getUiCountryList: ui((ui) => UiCountrySlice.Selectors.getUiCountryList(ui.country)),

  // offlineChat
  getOfflineChatInitializing: offlineChat(OfflineChatSlice.Selectors.getInitializing),
  getOfflineChatIsInitialized: offlineChat(OfflineChatSlice.Selectors.getIsInitialized),
  getOfflineChatIsStarted: offlineChat(OfflineChatSlice.Selectors.getIsStarted),

  // hubs

  // forum

  // navigation
  getNavigationState: navigation(NavigationSlice.Selectors.getNavigationState),
};
