import { formatISO } from 'date-fns/formatISO';
import { toJson } from './json';
import type { EquationRecord } from './records';
import { toEpochMs } from './serverDate';
import type { Attachment } from './submissions';

/** A learner's answer to a question of a lesson or to a task of an assessment. */
export type AnswerState = {
  answer: string;
  attachments: Attachment[];
  LitstOfEquations?: EquationRecord[];
  answeredDate: string;
  /** Submitted on this or another device. */
  submitted: boolean;
  /** Changed on this device since it was last submitted. */
  edited: boolean;
  /** Submitted on this device, but not yet confirmed by the server. */
  isAwaitingServer?: boolean;
};

export const EMPTY_ANSWER: AnswerState = {
  answer: '',
  attachments: [],
  answeredDate: '',
  submitted: false,
  edited: false,
};

/**
 * Reconciles this device's version of an answer with another one, mostly the server's. Text and files that the server
 * doesn't have yet are kept. All the rest comes from the other version: marks, ids, and newer text of another device.
 */
export function reconcileAnswer<Answer extends AnswerState>(
  local: Answer | undefined,
  remote: Answer,
): Answer {
  if (!local) return remote;
  const { answer, attachments, LitstOfEquations = [], submitted, edited, isAwaitingServer } = local;
  const remoteFiles = new Set(remote.attachments.map(({ file }) => file.uri));
  const unsentFiles = attachments.filter(({ id, file }) => !id && !remoteFiles.has(file.uri));
  const hasSameContent =
    answer === remote.answer && toJson(LitstOfEquations) === toJson(remote.LitstOfEquations ?? []);
  // An answer that was never submitted only has an educator's marks, and their date says nothing about the text.
  const remoteDate = remote.submitted ? toEpochMs(remote.answeredDate) : 0;
  const localDate = toEpochMs(local.answeredDate);
  // An empty text only counts if it replaces a submitted one. Otherwise the user has just opened the field.
  const hasContent = submitted || answer !== '' || LitstOfEquations.length > 0;
  const isUnsent = isAwaitingServer || (edited && hasContent);
  const keepsLocal = isUnsent || (submitted && localDate >= remoteDate);
  if (!keepsLocal || (hasSameContent && !unsentFiles.length)) {
    // Without a newer text, keep this device's files: the server's list may be older than the last upload.
    const isRemoteNewer = !submitted || remoteDate > localDate;
    const files = isRemoteNewer ? [...remote.attachments, ...unsentFiles] : attachments;
    return {
      ...remote,
      attachments: files,
      edited: remote.edited || (edited && unsentFiles.length > 0),
    };
  }
  return {
    ...remote,
    answer,
    attachments,
    LitstOfEquations,
    // If another device has submitted a newer answer, this one is sent like a first answer: below that one.
    submitted: submitted && !(edited && remoteDate > localDate),
    edited,
    isAwaitingServer,
    // Unsent text needs the later date. Otherwise the server would keep its own version.
    answeredDate:
      isUnsent && remoteDate >= localDate ? formatISO(remoteDate + 1000) : local.answeredDate,
  };
}
