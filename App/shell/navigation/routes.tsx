import type { ComponentType, ReactNode } from 'react';
import { BackTitleNavBar } from '../headers/BackTitleNavBar';
import { DrawerTitleNavBar } from '../headers/DrawerTitleNavBar';
import { ExperienceFolderNavBar } from '../headers/ExperienceFolderNavBar';
import { ExperienceInfoNavBar } from '../headers/ExperienceInfoNavBar';
import { ExperiencePhasesNavBar } from '../headers/ExperiencePhasesNavBar';
import { ExperienceViewNavBar } from '../headers/ExperienceViewNavBar';
import { LibraryNavBar } from '../headers/LibraryNavBar';
import { MoveLesNavBar } from '../headers/MoveLesNavBar';
import { SwitchAccountsNavBar } from '../headers/SwitchAccountsNavBar';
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

export const routes: { [Name in RouteName]: Route<Name> } = {
  authSignIn: {},
  authForgotPassword: { header: called('Forgot Password') },
  authSignUp: { header: called('Sign Up') },

  experienceLibrary: { header: () => <LibraryNavBar />, unlocked: true },
  experienceFolder: { header: ({ title }) => <ExperienceFolderNavBar title={title} /> },
  experienceFolderManager: { header: () => <MoveLesNavBar /> },
  experienceView: {
    header: ({ title, id = 0, sessionId = 0 }) => (
      <ExperienceViewNavBar title={title} id={id} sessionId={sessionId} />
    ),
  },
  experienceInfo: { header: ({ title }) => <ExperienceInfoNavBar title={title} /> },
  experiencePhases: {
    header: ({ title, leId = 0, sessionId = 0, hasSiteMap }) => (
      <ExperiencePhasesNavBar
        title={title}
        id={leId}
        sessionId={sessionId}
        hasSiteMap={hasSiteMap}
      />
    ),
  },
  audioRecording: { header: called('Record') },
  qrCodeScanner: { header: back },

  planner: {
    header: drawer,
    unlocked: (params) => params.drawerLockMode !== 'locked-closed',
  },
  plannerDay: { header: back },
  plannerIntro: { header: back },
  plannerEvent: { header: back },
  plannerAssessment: { header: back },
  plannerCreate: { header: back },
  plannerShare: { header: back },
  plannerInviteUser: { header: back },
  plannerCreateEvent: { header: back },
  plannerLocationAutocomplete: { header: back },
  plannerSelectLe: { header: back },
  plannerMapView: { header: back },
  timetableEvent: { header: back },
  timetablePage: {
    header: ({ title = 'Schedule' }) => <DrawerTitleNavBar title={title} />,
    unlocked: true,
  },

  journal: { header: () => <DrawerTitleNavBar title="Journal" />, unlocked: true },
  journalView: { header: back },
  journalNew: { header: called('New Journal') },

  messagePage: { header: back },
  forumPage: { header: () => <DrawerTitleNavBar title="Forum" />, unlocked: true },
  postsPage: { header: back },
  createTopicNamePage: { header: back },
  addLearnerPage: { header: back },
  forumMemberProfileViewPage: { header: back },
  forumMemberChatPage: { header: back },

  downloadsPage: { header: drawer, unlocked: true },
  userListPage: { header: drawer, unlocked: true },
  userListInvite: { header: back },

  hubs: { header: drawer, unlocked: true },
  hubsCreate: { header: back },
  hubsView: { header: called('Hub') },
  hubsAddPlan: { header: back },
  hubsScanQrCode: { header: back },
  hubsSettings: { header: back },
  hubsSelectLe: { header: back },
  hubsSelectEducator: { header: back },
  hubsAddUser: { header: back },
  hubsReassignEducator: { header: back },

  chatroom: { header: drawer, unlocked: true },
  chatroomGroupParticipants: { header: back },
  chatroomPmChatScreen: { header: back },

  settings: { header: drawer, unlocked: true },
  settingsProfile: { header: back },
  settingsProfilePhoto: { header: back },
  settingsPassword: { header: back },
  settingsAbout: { header: back },
  settingsNotification: { header: back },
  settingsOfflineChat: { header: back },
  settingsSwitchRoles: { header: back },
  settingsSwitchAccounts: {
    header: () => <SwitchAccountsNavBar />,
    unlocked: true,
  },
  settingsSwitchAccountsLogin: { header: back },
  settingsSwitchAccountsForgotPassword: { header: called('Forgot Password') },
  settingsSwitchAccountsSignUp: { header: called('Sign Up') },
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
