import { shallowEqual } from 'react-redux';
import type { Country } from '../../services/accountRecords';
import type { City, NamedEntry } from '../../services/LeApi';
import type { LeTables } from '../../storage/EntitySchemas';
import type { EquationRecord, Folder, Le } from '../../storage/records';
import type { Attachment } from '../../storage/submissions';

type Table<Entity> = Record<string, Entity>;

/** What the learner wrote under a question, and what the educator said to it. */
export type AnswerEntry = {
  answer: string;
  attachments: Attachment[];
  attachmentsEducator: Attachment[];
  LitstOfEquations: EquationRecord[];
  submitted: boolean;
  /** Changed since it was last handed in. */
  edited: boolean;
  /** Handed in as it stands here; the server has yet to say what it thinks of it. */
  isOnItsWay?: boolean;
  /** -1 until an educator has marked it. */
  Points: number;
  MaxPoints: number;
  answeredDate: string;
  commentedDate: string;
  Comment?: string;
};

export type QuestionTimer = {
  startTime: string;
  endTime: string;
  /** The times are the server's, not this device's. */
  timerSyncWithServer: boolean;
  questionId?: number;
  sessionId?: number;
};

/** 1 not started, 2 running, 3 ended. */
export type TimerStatus = 1 | 2 | 3;
export type LessonTimer = {
  startTime?: string | null;
  endTime?: string | null;
  timerStatus?: TimerStatus;
  timerSyncWithServer?: boolean;
};

export type PointCompletion = {
  totalQuestions: number;
  totalAnswered: number;
  /** From 0 to 1. */
  percentDone: number;
};

export type Reflection = {
  id: string;
  journalId?: number;
  sessionId: number;
  phaseId: number;
  content: string;
  attachments: Attachment[];
  attachmentsEducator: Attachment[];
  LitstOfEquations: EquationRecord[];
};

/** A lesson that the device keeps, or is fetching. */
export type Download = {
  id: number;
  name: string;
  createdAt: number;
  isDownloaded: boolean;
  /** How many files are to be fetched. */
  downloadSize: number;
  /** How many of them are done. */
  downloadProgress?: number;
  downloadStopped?: boolean;
};
export type SelectedLe = { id: number; sessionId: number; availableOffline?: boolean };

/** Of a hundred; a text with one decimal, or 0. */
type Percentage = string | 0;
export type ResultStatus = { TotalQuestion: number; HasAnswer: number; Percentage: Percentage };
export type Scores = { Points: number; MaxPoints: number; Percentage: Percentage };

const ACTIONS = {
  attemptingList: false,
  attemptingFolder: false,
  attemptingListCompletion: false,
  attemptingSessionResultStatus: false,
  attemptingGetAllCountries: false,
  attemptingGetAllCities: false,
  attemptingGetAllSubjects: false,
  attemptingGetAllSchoolLevels: false,
  attemptingGetAllSyllabus: false,
  attemptingGet: false,
  attemptingGetFailed: false,
  attemptingFolders: false,
  attemptingFolderTree: false,
  movingLes: false,
  creatingFolder: false,
  gettingLesInFolder: false,
  renamingFolder: false,
  /** Files of lessons may be fetched. */
  isDownloading: true,
  syncSuccess: false,
  /** The server has not said yet what was answered on other devices. */
  areAnswersMissing: false,
  isGettingAnswerCompletion: false,
  scanningQrCode: false,
  isSiteMapOpened: false,
};

export type LeState = {
  actions: typeof ACTIONS;
  /** The user's own words on a lesson, by lesson. */
  userReview: Table<{ rating: number | null; review: string | null }>;
  /** Of the lesson opened last. */
  hasThisLeReviewed: boolean;
  /** The opened lesson. */
  lesson: LeTables;
  entities: {
    /** By "<session>.<question>"; only those of the point opened last. */
    answers: Table<AnswerEntry>;
    /** By "<session>.<question>". */
    timers: Table<QuestionTimer>;
    /** By "<session>.<phase>". */
    reflections: Table<Reflection>;
    /** By point; absent until it was counted for the opened lesson. */
    pointAnswerCompletion?: Table<PointCompletion>;
  };
  experiences: Le[];
  /** The lessons of each folder that was opened. */
  folderExperiences: Table<Le[]>;
  sessionResultStatus: Partial<ResultStatus>;
  leScores: Partial<Scores>;
  rootFolders: Folder[];
  /** The folders opened one inside the other; the last is the one on the screen. */
  folderStack: Folder[];
  folderTree: Folder[];
  /** The maps entered one from the other; the last is the one on the screen. */
  stack: number[];
  downloads: { attempting: boolean; selectedLEs: SelectedLe[]; downloadList: Download[] };
  /** By "<session>.<lesson>". */
  leTimer: Table<LessonTimer>;
  /** Timers that could not be started, ended or read, for diagnosis. */
  error: { name: string; time: string; error: unknown; data: unknown }[];
  countries: Country[];
  cities: City[];
  subjects: NamedEntry[];
  school_levels: NamedEntry[];
  syllabus: NamedEntry[];
  /** The last load went wrong: an empty list says nothing then. */
  leListFailed: boolean;
  leFolderFailed: boolean;
  leListReachedBottom: boolean;
  /** One mark for all folders: only one is on the screen. */
  leFolderReachedBottom: boolean;
  leListOffset: number | null;
  leFolderOffset: number | null;
};

export const NO_LESSON: LeTables = { experience: {}, sitemap: {}, point: {}, phase: {}, step: {} };

export const INITIAL_STATE: LeState = {
  actions: ACTIONS,
  userReview: {},
  hasThisLeReviewed: false,
  lesson: NO_LESSON,
  entities: { answers: {}, timers: {}, reflections: {} },
  experiences: [],
  folderExperiences: {},
  sessionResultStatus: {},
  leScores: {},
  rootFolders: [],
  folderStack: [],
  folderTree: [],
  stack: [],
  downloads: { attempting: false, selectedLEs: [], downloadList: [] },
  leTimer: {},
  error: [],
  countries: [],
  cities: [],
  subjects: [],
  school_levels: [],
  syllabus: [],
  leListFailed: false,
  leFolderFailed: false,
  leListReachedBottom: false,
  leFolderReachedBottom: false,
  leListOffset: null,
  leFolderOffset: null,
};

/** The state with these marks set or cleared. */
export function marked(state: LeState, marks: Partial<LeState['actions']>): LeState {
  const actions = { ...state.actions, ...marks };
  return shallowEqual(actions, state.actions) ? state : { ...state, actions };
}
