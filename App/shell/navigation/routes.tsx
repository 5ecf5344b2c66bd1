import type { ComponentType, ReactNode } from 'react';
import { BackTitleNavBar } from '../headers/BackTitleNavBar';
import { BackButton } from '../headers/BarButton';
import { ChatroomNavBar } from '../headers/ChatroomNavBar';
import { DrawerTitleNavBar } from '../headers/DrawerTitleNavBar';
import { ExperienceFolderNavBar } from '../headers/ExperienceFolderNavBar';
import { ExperienceInfoNavBar } from '../headers/ExperienceInfoNavBar';
import { ExperiencePhasesNavBar } from '../headers/ExperiencePhasesNavBar';
import { ExperienceViewNavBar } from '../headers/ExperienceViewNavBar';
import { ForumNavBar } from '../headers/ForumNavBar';
import { HubAddUserNavBar } from '../headers/HubAddUserNavBar';
import { HubViewNavBar } from '../headers/HubViewNavBar';
import { JournalNavBar } from '../headers/JournalNavBar';
import { JournalNewNavBar } from '../headers/JournalNewNavBar';
import { JournalViewNavBar } from '../headers/JournalViewNavBar';
import { LibraryNavBar } from '../headers/LibraryNavBar';
import { MemberChatNavBar } from '../headers/MemberChatNavBar';
import { MessageNavBar } from '../headers/MessageNavBar';
import { MoveLesNavBar } from '../headers/MoveLesNavBar';
import { NavBar } from '../headers/NavBar';
import { PictureTitleNavBar } from '../headers/PictureTitleNavBar';
import { PlannerNavBar } from '../headers/PlannerNavBar';
import { PlanShareNavBar } from '../headers/PlanShareNavBar';
import { PostsNavBar } from '../headers/PostsNavBar';
import { PrivateChatNavBar } from '../headers/PrivateChatNavBar';
import { SwitchAccountsNavBar } from '../headers/SwitchAccountsNavBar';
import { TimetableNavBar } from '../headers/TimetableNavBar';
import { Colors, Images } from '../theme';
import type { Params, ParamsOf, ScreenProps } from './NavActions';
import type { RouteName } from './routeNames';
import type { RouteState } from './router';

type Route<Name extends RouteName> = {
  /** Loaded when it is first shown: `() => import('…/XScreen').then((file) => file.XScreen)`. */
  screen?: () => Promise<ComponentType<ScreenProps<Name>>>;
  /** A card that was not opened by a press (the first of a stack) has no parameters. */
  header?: (params: Partial<ParamsOf<Name>>) => ReactNode;
  /** Whether a swipe from the edge opens the side menu. */
  unlocked?: boolean | ((params: Params) => boolean);
};

type Titled = { title?: string };
const back = ({ title }: Titled) => <BackTitleNavBar title={title} />;
const drawer = ({ title }: Titled) => <DrawerTitleNavBar title={title} />;
const called = (title: string) => () => <BackTitleNavBar title={title} />;

// For who has no account yet, and for who adds one.
const forgotPassword = {
  screen: () =>
    import('../../account/AuthForgotPasswordScreen').then((file) => file.AuthForgotPasswordScreen),
  header: called('Forgot Password'),
};
const signUp = {
  screen: () => import('../../account/AuthSignUpScreen').then((file) => file.AuthSignUpScreen),
  header: called('Sign Up'),
};

export const routes: { [Name in RouteName]: Route<Name> } = {
  authSignIn: {
    screen: () => import('../../account/AuthSignInScreen').then((file) => file.AuthSignInScreen),
  },
  authForgotPassword: forgotPassword,
  authSignUp: signUp,

  experienceLibrary: {
    screen: () =>
      import('../../library/ExperienceLibraryScreen').then((file) => file.ExperienceLibraryScreen),
    header: () => <LibraryNavBar />,
    unlocked: true,
  },
  experienceFolder: {
    screen: () =>
      import('../../library/ExperienceFolderScreen').then((file) => file.ExperienceFolderScreen),
    header: ({ title }) => <ExperienceFolderNavBar title={title} />,
  },
  experienceFolderManager: {
    screen: () =>
      import('../../library/ExperienceFolderManagerScreen').then(
        (file) => file.ExperienceFolderManagerScreen,
      ),
    header: () => <MoveLesNavBar />,
  },
  experienceView: {
    screen: () =>
      import('../../player/ExperienceViewScreen').then((file) => file.ExperienceViewScreen),
    header: ({ title, id = 0, sessionId = 0 }) => (
      <ExperienceViewNavBar title={title} id={id} sessionId={sessionId} />
    ),
  },
  experienceInfo: {
    screen: () =>
      import('../../player/ExperienceInfoScreen').then((file) => file.ExperienceInfoScreen),
    header: ({ title }) => <ExperienceInfoNavBar title={title} />,
  },
  experiencePhases: {
    screen: () =>
      import('../../player/ExperiencePhasesScreen').then((file) => file.ExperiencePhasesScreen),
    header: ({ title, leId = 0, sessionId = 0, hasSiteMap }) => (
      <ExperiencePhasesNavBar
        title={title}
        id={leId}
        sessionId={sessionId}
        hasSiteMap={hasSiteMap}
      />
    ),
  },
  audioRecording: {
    screen: () =>
      import('../../widgets/recording/AudioRecordingScreen').then(
        (file) => file.AudioRecordingScreen,
      ),
    header: called('Record'),
  },
  qrCodeScanner: {
    screen: () =>
      import('../../library/QrCodeScannerScreen').then((file) => file.QrCodeScannerScreen),
    header: back,
  },

  planner: {
    screen: () => import('../../planner/PlannerScreen').then((file) => file.PlannerScreen),
    header: ({ title }) => <PlannerNavBar title={title} />,
    unlocked: true,
  },
  plannerDay: {
    screen: () => import('../../planner/PlannerDayScreen').then((file) => file.PlannerDayScreen),
    header: ({ title }) => <PlanShareNavBar title={title} />,
  },
  plannerIntro: {
    screen: () =>
      import('../../planner/PlannerIntroScreen').then((file) => file.PlannerIntroScreen),
    header: back,
  },
  plannerEvent: {
    screen: () =>
      import('../../planner/PlannerEventScreen').then((file) => file.PlannerEventScreen),
    header: ({ title }) => <PlanShareNavBar title={title} />,
  },
  plannerAssessment: {
    screen: () =>
      import('../../journal/PlannerAssessmentScreen').then((file) => file.PlannerAssessmentScreen),
    header: back,
  },
  plannerCreate: {
    screen: () =>
      import('../../planner/PlannerCreateScreen').then((file) => file.PlannerCreateScreen),
    header: back,
  },
  plannerShare: { header: back },
  plannerInviteUser: { header: back },
  plannerCreateEvent: {
    screen: () =>
      import('../../planner/PlannerCreateEventScreen').then(
        (file) => file.PlannerCreateEventScreen,
      ),
    header: back,
  },
  plannerLocationAutocomplete: {
    screen: () =>
      import('../../planner/PlannerLocationAutocompleteScreen').then(
        (file) => file.PlannerLocationAutocompleteScreen,
      ),
    header: back,
  },
  plannerSelectLe: {
    screen: () =>
      import('../../planner/PlannerSelectLeScreen').then((file) => file.PlannerSelectLeScreen),
    header: back,
  },
  plannerMapView: {
    screen: () =>
      import('../../planner/PlannerMapViewScreen').then((file) => file.PlannerMapViewScreen),
    header: back,
  },
  timetableEvent: { header: back },
  timetablePage: {
    screen: () =>
      import('../../planner/TimetablePageScreen').then((file) => file.TimetablePageScreen),
    header: ({ title = 'Schedule' }) => <TimetableNavBar title={title} />,
    unlocked: true,
  },

  journal: {
    screen: () => import('../../journal/JournalScreen').then((file) => file.JournalScreen),
    header: () => <JournalNavBar />,
    unlocked: true,
  },
  journalView: {
    screen: () => import('../../journal/JournalViewScreen').then((file) => file.JournalViewScreen),
    header: ({ extId = '' }) => <JournalViewNavBar extId={extId} />,
  },
  journalNew: {
    screen: () => import('../../journal/JournalNewScreen').then((file) => file.JournalNewScreen),
    header: () => <JournalNewNavBar />,
  },

  messagePage: {
    screen: () => import('../../forum/MessagePageScreen').then((file) => file.MessagePageScreen),
    header: () => <MessageNavBar />,
  },
  forumPage: {
    screen: () => import('../../forum/ForumPageScreen').then((file) => file.ForumPageScreen),
    header: () => <ForumNavBar />,
    unlocked: true,
  },
  postsPage: {
    screen: () => import('../../forum/PostsPageScreen').then((file) => file.PostsPageScreen),
    header: ({ title, image, prevTopic }) => (
      <PostsNavBar title={title} image={image} prevTopic={prevTopic} />
    ),
  },
  createTopicNamePage: {
    screen: () =>
      import('../../forum/CreateTopicNamePageScreen').then(
        (file) => file.CreateTopicNamePageScreen,
      ),
    header: ({ title, image }) => <PictureTitleNavBar title={title} image={image} />,
  },
  addLearnerPage: {
    screen: () =>
      import('../../forum/AddLearnerPageScreen').then((file) => file.AddLearnerPageScreen),
    header: ({ title }) => <PictureTitleNavBar title={title} image={Images.forum_icon_create} />,
  },
  forumMemberProfileViewPage: {
    screen: () =>
      import('../../forum/ForumMemberProfileViewPageScreen').then(
        (file) => file.ForumMemberProfileViewPageScreen,
      ),
    header: () => <NavBar left={<BackButton color={Colors.white} />} color={Colors.skyBlue} />,
  },
  forumMemberChatPage: {
    screen: () =>
      import('../../forum/ForumMemberChatPageScreen').then(
        (file) => file.ForumMemberChatPageScreen,
      ),
    header: ({ data }) => <MemberChatNavBar data={data} />,
  },

  downloadsPage: {
    screen: () =>
      import('../../library/DownloadsPageScreen').then((file) => file.DownloadsPageScreen),
    header: drawer,
    unlocked: true,
  },
  userListPage: {
    screen: () =>
      import('../../account/UserListPageScreen').then((file) => file.UserListPageScreen),
    header: drawer,
    unlocked: true,
  },
  userListInvite: {
    screen: () =>
      import('../../account/UserListInviteScreen').then((file) => file.UserListInviteScreen),
    header: back,
  },

  hubs: {
    screen: () => import('../../hubs/HubsScreen').then((file) => file.HubsScreen),
    header: drawer,
    unlocked: true,
  },
  hubsCreate: {
    screen: () => import('../../hubs/HubsCreateScreen').then((file) => file.HubsCreateScreen),
    header: back,
  },
  hubsView: {
    screen: () => import('../../hubs/HubsViewScreen').then((file) => file.HubsViewScreen),
    header: () => <HubViewNavBar />,
  },
  hubsAddPlan: {
    screen: () => import('../../hubs/HubsAddPlanScreen').then((file) => file.HubsAddPlanScreen),
    header: back,
  },
  hubsScanQrCode: {
    screen: () =>
      import('../../hubs/HubsScanQrCodeScreen').then((file) => file.HubsScanQrCodeScreen),
    header: back,
  },
  hubsSettings: {
    screen: () => import('../../hubs/HubsSettingsScreen').then((file) => file.HubsSettingsScreen),
    header: back,
  },
  hubsSelectLe: {
    screen: () => import('../../hubs/HubsSelectLeScreen').then((file) => file.HubsSelectLeScreen),
    header: back,
  },
  hubsSelectEducator: {
    screen: () =>
      import('../../hubs/HubsSelectEducatorScreen').then((file) => file.HubsSelectEducatorScreen),
    header: back,
  },
  hubsAddUser: {
    screen: () => import('../../hubs/HubsAddUserScreen').then((file) => file.HubsAddUserScreen),
    header: ({ title }) => <HubAddUserNavBar title={title} />,
  },
  hubsReassignEducator: {
    screen: () =>
      import('../../hubs/HubsReassignEducatorScreen').then(
        (file) => file.HubsReassignEducatorScreen,
      ),
    header: back,
  },

  chatroom: {
    screen: () => import('../../offline_chat/ChatroomScreen').then((file) => file.ChatroomScreen),
    header: ({ title }) => <ChatroomNavBar title={title} />,
    unlocked: true,
  },
  chatroomGroupParticipants: {
    screen: () =>
      import('../../offline_chat/ChatroomGroupParticipantsScreen').then(
        (file) => file.ChatroomGroupParticipantsScreen,
      ),
    header: back,
  },
  chatroomPmChatScreen: {
    screen: () =>
      import('../../offline_chat/ChatroomPmChatScreen').then((file) => file.ChatroomPmChatScreen),
    header: ({ title, userId }) => <PrivateChatNavBar title={title} userId={userId} />,
  },

  settings: {
    screen: () => import('../../account/SettingsScreen').then((file) => file.SettingsScreen),
    header: drawer,
    unlocked: true,
  },
  settingsProfile: {
    screen: () =>
      import('../../account/SettingsProfileScreen').then((file) => file.SettingsProfileScreen),
    header: back,
  },
  settingsProfilePhoto: {
    screen: () =>
      import('../../account/SettingsProfilePhotoScreen').then(
        (file) => file.SettingsProfilePhotoScreen,
      ),
    header: back,
  },
  settingsPassword: {
    screen: () =>
      import('../../account/SettingsPasswordScreen').then((file) => file.SettingsPasswordScreen),
    header: back,
  },
  settingsAbout: {
    screen: () =>
      import('../../account/SettingsAboutScreen').then((file) => file.SettingsAboutScreen),
    header: back,
  },
  settingsNotification: {
    screen: () =>
      import('../../account/SettingsNotificationScreen').then(
        (file) => file.SettingsNotificationScreen,
      ),
    header: back,
  },
  settingsOfflineChat: {
    screen: () =>
      import('../../offline_chat/SettingsOfflineChatScreen').then(
        (file) => file.SettingsOfflineChatScreen,
      ),
    header: back,
  },
  settingsSwitchRoles: {
    screen: () =>
      import('../../account/SettingsSwitchRolesScreen').then(
        (file) => file.SettingsSwitchRolesScreen,
      ),
    header: back,
  },
  settingsSwitchAccounts: {
    screen: () =>
      import('../../account/SettingsSwitchAccountsScreen').then(
        (file) => file.SettingsSwitchAccountsScreen,
      ),
    header: () => <SwitchAccountsNavBar />,
    unlocked: true,
  },
  settingsSwitchAccountsLogin: {
    screen: () =>
      import('../../account/SettingsSwitchAccountsLoginScreen').then(
        (file) => file.SettingsSwitchAccountsLoginScreen,
      ),
    header: back,
  },
  settingsSwitchAccountsForgotPassword: forgotPassword,
  settingsSwitchAccountsSignUp: signUp,
};

/** A card carries its parameters untyped; they were checked where it was opened. */
type AnyRoute = {
  screen?: () => Promise<ComponentType<{ params: Params; cardKey: string }>>;
  header?: (params: Params) => ReactNode;
  unlocked?: boolean | ((params: Params) => boolean);
};
export const routeOf = (name: string) => routes[name as RouteName] as AnyRoute;

export function opensBySwipe({ routeName, params = {} }: RouteState) {
  const { unlocked = false } = routeOf(routeName);
  return typeof unlocked === 'function' ? unlocked(params) : unlocked;
}
