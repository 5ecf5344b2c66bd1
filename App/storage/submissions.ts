/** What a learner hands in, as the screens pass it to the submission flows and the jobs keep it. */

/** A file of an answer: picked on this device (`id` null), or known to the server. */
export type Attachment = {
  id: number | null;
  /** Where the file is: a local address, or the server's path. */
  path: string;
  uri: string;
  type: string;
  name?: string;
  size?: number;
};

export type Equation = {
  /** MathML. */
  mathML: string;
  /** The drawn equation, a data address of an SVG. */
  svg?: string;
  /** What a screen reader says. */
  text?: string;
};

export type AnswerSubmission = {
  sessionId: number;
  questionId: number;
  leId?: number;
  answer: string;
  files: Attachment[];
  /** The educator's files. */
  files2: Attachment[];
  LitstOfEquations: Equation[];
  answeredDate: string;
  edited?: boolean;
  startTime?: string | null;
  endTime?: string | null;
  /** True while the lesson's own timer runs: one notice at its end is enough. */
  hideNotification?: boolean;
};

export type JournalSubmission = {
  extId?: string | null;
  journalId?: number | null;
  name: string;
  content: string;
  files: Attachment[];
  answeredDate: string;
  journalDate: string;
  LitstOfEquations?: Equation[];
};

export type AssessmentSubmission = {
  ARID: number;
  sessionId: number;
  taskId: number;
  assessmentId: number;
  answer: string;
  files: Attachment[];
  sessionUserId: number;
};

export type ReflectionSubmission = {
  id: number | null;
  sessionId: number;
  phaseId: number;
  content: string;
  files: Attachment[];
  answeredDate: string;
  name: string;
  createJournal: boolean;
};
