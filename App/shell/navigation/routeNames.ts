// This file must not import the screens of the routes, because their code would then load at the start of the app.

export const SIGN_IN_ROUTES = ['authSignIn', 'authForgotPassword', 'authSignUp'] as const;

export const CARD_ROUTES = [
  'experienceLibrary',
  'experienceFolder',
  'experienceFolderManager',
  'experienceView',
  'experienceInfo',
  'experiencePhases',
  'audioRecording',
  'qrCodeScanner',
  'planner',
  'plannerDay',
  'plannerIntro',
  'plannerEvent',
  'plannerAssessment',
  'plannerCreate',
  'plannerShare',
  'plannerInviteUser',
  'plannerCreateEvent',
  'plannerLocationAutocomplete',
  'plannerSelectLe',
  'plannerMapView',
  'timetableEvent',
  'journal',
  'journalView',
  'journalNew',
  'timetablePage',
  'messagePage',
  'forumPage',
  'postsPage',
  'createTopicNamePage',
  'addLearnerPage',
  'forumMemberProfileViewPage',
  'forumMemberChatPage',
  'downloadsPage',
  'userListPage',
  'userListInvite',
  'hubs',
  'hubsCreate',
  'hubsView',
  'hubsAddPlan',
  'hubsScanQrCode',
  'hubsSettings',
  'hubsSelectLe',
  'hubsSelectEducator',
  'hubsAddUser',
  'hubsReassignEducator',
  'chatroom',
  'chatroomGroupParticipants',
  'chatroomPmChatScreen',
  'settings',
  'settingsProfile',
  'settingsProfilePhoto',
  'settingsPassword',
  'settingsAbout',
  'settingsNotification',
  'settingsOfflineChat',
  'settingsSwitchRoles',
  'settingsSwitchAccounts',
  'settingsSwitchAccountsLogin',
  'settingsSwitchAccountsForgotPassword',
  'settingsSwitchAccountsSignUp',
] as const;

/** The first page of each stack. The stacks differ only in that page. The user's role decides which stack is used. */
export const DRAWER_STACKS = {
  drawerStack: 'experienceLibrary',
  drawerStack2: 'timetablePage',
  drawerStack3: 'forumPage',
} as const;

export type SignInRoute = (typeof SIGN_IN_ROUTES)[number];
export type CardRoute = (typeof CARD_ROUTES)[number];
export type RouteName = SignInRoute | CardRoute;
export type DrawerStack = keyof typeof DRAWER_STACKS;
export type StackName = 'loginStack' | DrawerStack;
