import * as LoginSlice from '../account/LoginSlice';
import * as UiCountrySlice from '../account/UiCountrySlice';
import * as UiUserSlice from '../account/UiUserSlice';
import * as UserSlice from '../account/UserSlice';
import * as AssessmentSlice from '../journal/AssessmentSlice';
import * as LeCommentsSlice from '../library/LeCommentsSlice';
import * as LeSlice from '../library/LeSlice';
import * as UiLeSlice from '../library/UiLeSlice';
import * as OfflineChatSlice from '../offline_chat/OfflineChatSlice';
import * as PlannerSlice from '../planner/PlannerSlice';
import * as TimetableSlice from '../planner/TimetableSlice';
import * as UiPlannerSlice from '../planner/UiPlannerSlice';
import * as UiTimetableSlice from '../planner/UiTimetableSlice';
import * as UiKarSlice from '../player/UiKarSlice';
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
const le = over('le');
const lecomments = over('lecomments');
const login = over('login');
const navigation = over('navigation');
const offlineChat = over('offlineChat');
const planner = over('planner');
const timetable = over('timetable');
const ui = over('ui');
const user = over('user');

const uiLe = <Args extends unknown[], Value>(
  selector: (slice: UiLeSlice.UiLeState, ...args: Args) => Value,
) => ui((slice, ...args: Args) => selector(slice.le, ...args));

const uiPlanner = <Value>(selector: (slice: UiPlannerSlice.UiPlannerState) => Value) =>
  ui((slice) => selector(slice.planner));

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
  getAttemptingGetAllCountries: le(LeSlice.Selectors.getAttemptingGetAllCountries),
  getAttemptingGetAllCities: le(LeSlice.Selectors.getAttemptingGetAllCities),
  getAttemptingGetAllSubjects: le(LeSlice.Selectors.getAttemptingGetAllSubjects),
  getAttemptingGetAllSchoolLevels: le(LeSlice.Selectors.getAttemptingGetAllSchoolLevels),
  getAttemptingGetAllSyllabus: le(LeSlice.Selectors.getAttemptingGetAllSyllabus),
  getAllCountries: le(LeSlice.Selectors.getAllCountries),
  getAllCities: le(LeSlice.Selectors.getAllCities),
  getAllSubjects: le(LeSlice.Selectors.getAllSubjects),
  getAllSchoolLevels: le(LeSlice.Selectors.getAllSchoolLevels),
  getAllSyllabus: le(LeSlice.Selectors.getAllSyllabus),
  getLeAnswers: le(LeSlice.Selectors.getAnswers),
  getLeAnswerAttachments: le(LeSlice.Selectors.getAnswerAttachments),
  getLeAnswerAttachmentsEducator: le(LeSlice.Selectors.getAnswerAttachmentsEducator),
  getLeAnswerLitstOfEquations: le(LeSlice.Selectors.getAnswerLitstOfEquations),
  getLe: le(LeSlice.Selectors.getLearningExperience),
  getSelectedLe: le(LeSlice.Selectors.getSelectedLearningExperience),
  getLeIsFetching: le(LeSlice.Selectors.getLeIsFetching),
  getLeFetchingFailed: le(LeSlice.Selectors.getLeFetchingFailed),
  getLeListIsFetching: le(LeSlice.Selectors.getListIsFetching),
  getLeListFailed: le(LeSlice.Selectors.getListFailed),
  getIsLeListReachedBottom: le(LeSlice.Selectors.getIsLeListReachedBottom),
  getLeListAll: le(LeSlice.Selectors.getListAll),
  getLeFolderIsFetching: le(LeSlice.Selectors.getLeFolderIsFetching),
  getIsLeFolderReachedBottom: le(LeSlice.Selectors.getIsLeFolderReachedBottom),
  getLeFolderAll: le(LeSlice.Selectors.getLeFolderAll),
  getLeFoldersIsFetching: le(LeSlice.Selectors.getFoldersIsFetching),
  getLeFoldersAll: le(LeSlice.Selectors.getFoldersAll),
  getLeIsCreatingFolder: le(LeSlice.Selectors.getIsCreatingFolder),
  getLeFolderStack: le(LeSlice.Selectors.getFolderStack),
  getLeCurrentFolder: le(LeSlice.Selectors.getCurrentFolder),
  getLeInFoldersFetching: le(LeSlice.Selectors.getLeInFoldersFetching),
  getLeIsRenamingFolder: le(LeSlice.Selectors.getIsRenamingFolder),
  getLeFolderTreeIsFetching: le(LeSlice.Selectors.getFolderTreeIsFetching),
  getLeFolderTree: le(LeSlice.Selectors.getFolderTree),
  getLeFolderMovingLes: le(LeSlice.Selectors.getFolderMovingLes),
  getLeDownloadIsFetching: le(LeSlice.Selectors.getDownloadIsFetching),
  getLeDownloadListAll: le(LeSlice.Selectors.getDownloadList),
  getLeSelectedToDownload: le(LeSlice.Selectors.getSelectedToDownload),
  getLeIsDownloaded: le(LeSlice.Selectors.getIsDownloaded),
  getLePoints: le(LeSlice.Selectors.getPoints),
  getLeSitemap: le(LeSlice.Selectors.getSitemap),
  getLeStack: le(LeSlice.Selectors.getStack),
  getIsSiteMapOpened: le(LeSlice.Selectors.getIsSiteMapOpened),
  getLeSteps: le(LeSlice.Selectors.getSteps),
  getLeAllStepIdsInLe: le(LeSlice.Selectors.getAllStepIdsInLe),
  getLeAllQuestionIdsInLe: le(LeSlice.Selectors.getAllQuestionIdsInLe),
  getLeAllQuestionIdsInPoint: le(LeSlice.Selectors.getAllQuestionIdsInPoint),
  getLeStepsFromPhase: le(LeSlice.Selectors.getStepIdsFromPhase),
  getLeAnswerCompletion: le(LeSlice.Selectors.getAnswerCompletion),
  getLePhasesInPoint: le(LeSlice.Selectors.getPhasesInPoint),
  getLeHasReviewed: le(LeSlice.Selectors.getHasReviewedLe),
  getLeTimer: le(LeSlice.Selectors.getLeTimer),
  getLeQuestionTimer: le(LeSlice.Selectors.getQuestionTimer),
  getLEAllQuestionMaxPointsInLe: le(LeSlice.Selectors.getAllQuestionMaxPointsInLe),
  getLEReleaseDate: le(LeSlice.Selectors.getSelectedLeReleaseDate),
  getLEDeadlineDate: le(LeSlice.Selectors.getSelectedLeDeadlineDate),
  getLEIsAllowLateSubmission: le(LeSlice.Selectors.getSelectedLeIsAllowLateSubmit),
  getLeSyncSuccess: le(LeSlice.Selectors.getSyncSuccess),
  getLeIsGettingAnswerCompletion: le(LeSlice.Selectors.getIsGettingAnswerCompletion),
  getLeSessionResultStatus: le(LeSlice.Selectors.getSessionResultStatus),
  getLeScores: le(LeSlice.Selectors.getScores),

  // lecomments
  getLeCommentsDict: lecomments(LeCommentsSlice.Selectors.getCommentsDict),

  // journal

  // assessment
  getAssessmentsLoaded: assessment(AssessmentSlice.Selectors.getAssessmentsLoaded),

  // planner
  getPlannerPlans: planner(PlannerSlice.Selectors.getPlans),
  getPlannerPlan: planner(PlannerSlice.Selectors.getPlan),
  getPlannerItemsByPlanId: planner(PlannerSlice.Selectors.getItemsByPlanId),
  getPlannerItems: planner(PlannerSlice.Selectors.getItems),
  getPlannerIsFetching: planner(PlannerSlice.Selectors.getIsFetching),
  getPlannerErrorMessage: planner(PlannerSlice.Selectors.getErrorMessage),
  getPlannerIsSaving: planner(PlannerSlice.Selectors.getIsSaving),
  getPlannerPdf: planner(PlannerSlice.Selectors.getPdf),
  getPlannerGeneratingPdf: planner(PlannerSlice.Selectors.getGeneratingPdf),
  getPlannerLes: planner(PlannerSlice.Selectors.getLes),
  getDistanceInfo: planner(PlannerSlice.Selectors.getDistanceInfo),

  // timetable
  getTimetableIsFetching: timetable(TimetableSlice.Selectors.getIsFetching),
  getTimetableErrorMessage: timetable(TimetableSlice.Selectors.getErrorMessage),
  getTimetableIsMonthLoaded: timetable(TimetableSlice.Selectors.getIsMonthLoaded),
  isPlanEntitiesEmpty: timetable(TimetableSlice.Selectors.isPlanEntitiesEmpty),
  getHighlightDateForCalender: timetable(TimetableSlice.Selectors.getHighlightDateForCalender),
  getDateWithPlanItem: timetable(TimetableSlice.Selectors.getDateWithPlanItem),
  getSelectedDayPlannerItems: timetable(TimetableSlice.Selectors.getSelectedDayPlannerItems),
  getCurrentOnScreenMonth: timetable(TimetableSlice.Selectors.getCurrentOnScreenMonth),
  getCumulativeHighlightDates: timetable(TimetableSlice.Selectors.getCumulativeHighlightDates),
  getSelectedDay: timetable(TimetableSlice.Selectors.getSelectedDay),

  // ui
  getUiLeLibraryShowFilter: uiLe(UiLeSlice.Selectors.getUiLeLibraryShowFilter),
  getUiLeLibraryFilters: uiLe(UiLeSlice.Selectors.getUiLeLibraryFilters),
  getUiLeLibraryFilter: uiLe(UiLeSlice.Selectors.getUiLeLibraryFilter),
  getUiLeLibrarySearchboxResultsFolders: uiLe(
    UiLeSlice.Selectors.getUiLeLibrarySearchboxResultsFolders,
  ),
  getUiLeLibrarySearchboxResultsLEs: uiLe(UiLeSlice.Selectors.getUiLeLibrarySearchboxResultsLEs),
  getUiSelectDownload: uiLe(UiLeSlice.Selectors.getUiSelectDownload),
  getUiLeLibraryShowComment: uiLe(UiLeSlice.Selectors.getUiLeLibraryShowComment),
  getUiLeLibraryShowCommentDetail: uiLe(UiLeSlice.Selectors.getUiLeLibraryShowCommentDetail),
  getUiLeLibraryShowReview: uiLe(UiLeSlice.Selectors.getUiLeLibraryShowReview),
  getUiLeAudioPlayer: uiLe(UiLeSlice.Selectors.getUiLeAudioPlayer),
  getUiLeAudioPlayerIsPreparing: uiLe(UiLeSlice.Selectors.getUiLeAudioPlayingIsPreparing),
  getUiLeShowJournalDialog: uiLe(UiLeSlice.Selectors.getUiLeShowJournalDialog),
  getUiLeFontSize: uiLe(UiLeSlice.Selectors.getUiLeFontSize),
  getUiLeExitFromNoSiteMap: uiLe(UiLeSlice.Selectors.getUiLeExitFromNoSiteMap),
  getUiLeCreateFolderModalVisible: uiLe(UiLeSlice.Selectors.getUiLeCreateFolderModalVisible),
  getUiLeSelectedLesForMoving: uiLe(UiLeSlice.Selectors.getUiLeSelectedLesForMoving),
  getUiLeSelectedFolderForMoving: uiLe(UiLeSlice.Selectors.getUiLeSelectedFolderForMoving),
  getUiLeViewAllLes: uiLe(UiLeSlice.Selectors.getUiLeViewAllLes),
  getUiLeSearchActivated: uiLe(UiLeSlice.Selectors.getUiLeSearchActivated),
  getUiModalWiki: uiLe(UiLeSlice.Selectors.getUiModalWiki),
  getUiModalWiris: uiLe(UiLeSlice.Selectors.getUiModalWiris),
  getUiModalWirisView: uiLe(UiLeSlice.Selectors.getUiModalWirisView),
  getUiKarLastTab: ui((ui) => UiKarSlice.Selectors.getLastTab(ui.kar)),
  getUiUserIsResendModalOpen: ui((ui) => UiUserSlice.Selectors.getUiUserIsResendModalOpen(ui.user)),
  getUiUserEmail: ui((ui) => UiUserSlice.Selectors.getUiUserEmail(ui.user)),
  getUiUserParentEmail: ui((ui) => UiUserSlice.Selectors.getUiUserParentEmail(ui.user)),
  getUiUserInviteSaved: ui((ui) => UiUserSlice.Selectors.getUiUserInviteSaved(ui.user)),
  getUiPlanFilters: uiPlanner(UiPlannerSlice.Selectors.getUiPlanFilters),
  getUiPlanShowFilterModal: uiPlanner(UiPlannerSlice.Selectors.getUiPlanShowFilterModal),
  getUiPlanLocation: uiPlanner(UiPlannerSlice.Selectors.getUiPlanLocation),
  getUiPlanActionSheet: uiPlanner(UiPlannerSlice.Selectors.getUiPlanActionSheet),
  getUiTimeTableCalenderShow: ui((ui) =>
    UiTimetableSlice.Selectors.getUiTimeTableCalenderShow(ui.timetable),
  ),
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
