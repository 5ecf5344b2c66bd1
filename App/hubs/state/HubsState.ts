import type { HubLe } from '../../services/SessionsApi';
import type { Hub, HubAssessments, HubUser, Le, Plan, User } from '../../storage/records';

/** The account behind a scanned code. */
export type QrAccount = { Id: number; Email: string };

type OpenHub = {
  /** What of the open hub is on its way, or being changed. */
  actions: {
    loadingHub: boolean;
    loadingPlan: boolean;
    loadingLes: boolean;
    loadingAssessments: boolean;
    loadingCourseInfo: boolean;
    loadingUsers: boolean;
    searchingForUsers: boolean;
    scanningQr: boolean;
  };
  /** An empty record until it is loaded, as is the plan of a hub that has none. */
  hub: Partial<Hub>;
  plan: Plan;
  les: HubLe[];
  users: {
    educators: HubUser[];
    learners: HubUser[];
    searchResults: User[];
    userDataFromQr: Partial<QrAccount>;
  };
  assessments: HubAssessments[];
  availablePlans: Plan[];
  availableLes: Le[];
  error?: string;
};

export type HubsState = {
  attempting: boolean;
  updatingShowAnswer: boolean;
  creatingHub: boolean;
  generatingPdf: boolean;
  hubs: Hub[];
  error?: string;
  data: OpenHub;
};

export const NO_HUB: OpenHub = {
  actions: {
    loadingHub: false,
    loadingPlan: false,
    loadingLes: false,
    loadingAssessments: false,
    loadingCourseInfo: false,
    loadingUsers: false,
    searchingForUsers: false,
    scanningQr: false,
  },
  hub: {},
  plan: {},
  les: [],
  users: { educators: [], learners: [], searchResults: [], userDataFromQr: {} },
  assessments: [],
  availablePlans: [],
  availableLes: [],
  error: '',
};

export const INITIAL_STATE: HubsState = {
  attempting: false,
  updatingShowAnswer: false,
  creatingHub: false,
  generatingPdf: false,
  hubs: [],
  error: '',
  data: NO_HUB,
};

type Flag = keyof OpenHub['actions'];

export const withData = (state: HubsState, changes: Partial<OpenHub>): HubsState => ({
  ...state,
  data: { ...state.data, ...changes },
});

/** A request about the open hub begins, … */
export const begun = (state: HubsState, flag: Flag, changes: Partial<OpenHub> = {}) =>
  withData(state, {
    ...changes,
    actions: { ...state.data.actions, [flag]: true },
    error: '',
  });
/** … comes to its end, … */
export const done = (state: HubsState, flag: Flag, changes: Partial<OpenHub> = {}) =>
  withData(state, { ...changes, actions: { ...state.data.actions, [flag]: false } });
/** … or to nothing. */
export const failed = (state: HubsState, flag: Flag, error?: string) =>
  done(state, flag, { error });

/** The first hub of the list with that id, changed; a hub that is not listed changes nothing. */
export function changeListed(
  hubs: Hub[],
  id: number | undefined,
  change: (hub: Hub) => Partial<Hub>,
) {
  const at = hubs.findIndex((hub) => hub.Id === id);
  return at < 0 ? hubs : hubs.map((hub, i) => (i === at ? { ...hub, ...change(hub) } : hub));
}
