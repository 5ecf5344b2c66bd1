import type { LeTables } from '../../storage/EntitySchemas';
import type { EquationRecord } from '../../storage/records';
import type { Attachment } from '../../storage/submissions';

type Table<Entity> = Record<string, Entity>;

/** The learner's answer to a question, and the educator's feedback. */
export type AnswerEntry = {
  answer: string;
  attachments: Attachment[];
  attachmentsEducator: Attachment[];
  LitstOfEquations: EquationRecord[];
  submitted: boolean;
  /** Changed on this device, and not submitted since. */
  edited: boolean;
  /** This version was submitted, but the server has not confirmed it yet. */
  isAwaitingServer?: boolean;
  /** -1 if the answer is not marked yet. */
  Points: number;
  MaxPoints: number;
  answeredDate: string;
  commentedDate: string;
  Comment?: string;
};

export type QuestionTimer = {
  startTime: string;
  endTime: string;
  /** True if the times come from the server, false if they come from this device. */
  timerSyncWithServer: boolean;
  questionId?: number;
  sessionId?: number;
};

/** 1: not started, 2: running, 3: ended. */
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
  /** Fraction of the questions that are answered, from 0 to 1. */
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

/** A string with one decimal, such as "66.7", or the number 0. */
type Percentage = string | 0;
export type ResultStatus = { TotalQuestion: number; HasAnswer: number; Percentage: Percentage };
export type Scores = { Points: number; MaxPoints: number; Percentage: Percentage };

export type PlayerState = {
  /**
   * The tables of the open lesson: its maps have points, points have phases, and phases have steps. Empty if no lesson
   * is open.
   */
  lesson: LeTables;
  hasThisLeReviewed: boolean;
  entities: {
    /**
     * Keys are "<session id>.<question id>". Contains only the answers of one point on the lesson's map, the one that
     * was opened last; for guests, the answers of all points.
     */
    answers: Table<AnswerEntry>;
    /** Keys are "<session id>.<question id>". */
    timers: Table<QuestionTimer>;
    /** Keys are "<session id>.<phase id>". */
    reflections: Table<Reflection>;
    /** Keys are the ids of map points. Undefined until the answers of the open lesson have been counted. */
    pointAnswerCompletion?: Table<PointCompletion>;
  };
  /** Keys are "<session id>.<question id>". If true, submitting the answer also saves it as a journal entry. */
  forJournal: Table<boolean>;
  /** The request for the server's answers has ended, successfully or not. */
  syncSuccess: boolean;
  /** The server's answers couldn't be loaded yet, so answers from other devices may be missing. */
  areAnswersMissing: boolean;
  sessionResultStatus: Partial<ResultStatus>;
  leScores: Partial<Scores>;
  /** Ids of the open maps. Each map was opened from the previous map in the list; the last map is on the screen. */
  stack: number[];
  /**
   * True after a press on a map pin. Further presses are ignored until the pin's map is open, or its phases are closed
   * again.
   */
  isSiteMapOpened: boolean;
  /** Keys are "<session id>.<lesson id>". */
  leTimer: Table<LessonTimer>;
  /** Errors of starting, ending or loading a timer, for diagnosis. */
  error: { name: string; time: string; error: unknown; data: unknown }[];
};

export const NO_LESSON: LeTables = { experience: {}, sitemap: {}, point: {}, phase: {}, step: {} };

export const INITIAL_STATE: PlayerState = {
  lesson: NO_LESSON,
  hasThisLeReviewed: false,
  entities: { answers: {}, timers: {}, reflections: {} },
  forJournal: {},
  syncSuccess: false,
  areAnswersMissing: false,
  sessionResultStatus: {},
  leScores: {},
  stack: [],
  isSiteMapOpened: false,
  leTimer: {},
  error: [],
};
