import { formatISO } from 'date-fns/formatISO';
import { toJson } from './json';
import type { EquationRecord } from './records';
import { instantOf } from './serverDate';
import type { Attachment } from './submissions';

/** A learner's answer to a question of a lesson or to a task of an assessment. */
export type Words = {
  answer: string;
  attachments: Attachment[];
  LitstOfEquations?: EquationRecord[];
  answeredDate: string;
  /** Submitted on this or another device. */
  submitted: boolean;
  /** Changed on this device since it was last submitted. */
  edited: boolean;
  /** Submitted on this device, but not yet confirmed by the server. */
  isOnItsWay?: boolean;
};

export const NO_WORDS: Words = {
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
export function merge<Answer extends Words>(own: Answer | undefined, told: Answer): Answer {
  if (!own) return told;
  const { answer, attachments, LitstOfEquations = [], submitted, edited, isOnItsWay } = own;
  const known = new Set(told.attachments.map(({ file }) => file.uri));
  const coming = attachments.filter(({ id, file }) => !id && !known.has(file.uri));
  const isSame =
    answer === told.answer && toJson(LitstOfEquations) === toJson(told.LitstOfEquations ?? []);
  // If it was never submitted, the server's record contains only the educator's marks, and its date is not that of a
  // text.
  const theirs = told.submitted ? instantOf(told.answeredDate) : 0;
  const ours = instantOf(own.answeredDate);
  // An empty text only counts if it replaces a submitted one. Otherwise the user has just opened the field.
  const isWritten = submitted || answer !== '' || LitstOfEquations.length > 0;
  const isUnsent = isOnItsWay || (edited && isWritten);
  const stays = isUnsent || (submitted && ours >= theirs);
  if (!stays || (isSame && !coming.length)) {
    // Without a newer text, keep this device's files: the server's list may be older than the last upload.
    const isNews = !submitted || theirs > ours;
    const files = isNews ? [...told.attachments, ...coming] : attachments;
    return { ...told, attachments: files, edited: told.edited || (edited && coming.length > 0) };
  }
  return {
    ...told,
    answer,
    attachments,
    LitstOfEquations,
    // If another device has submitted a newer answer, this text counts as not submitted: it is then added below that
    // answer.
    submitted: submitted && !(edited && theirs > ours),
    edited,
    isOnItsWay,
    // Unsent text needs the later date. Otherwise the server would keep its own version.
    answeredDate: isUnsent && theirs >= ours ? formatISO(theirs + 1000) : own.answeredDate,
  };
}
