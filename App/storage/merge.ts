import { formatISO } from 'date-fns/formatISO';
import { toJson } from './json';
import type { EquationRecord } from './records';
import { instantOf } from './serverDate';
import type { Attachment } from './submissions';

/** What a learner has answered, to a question or a task. */
export type Words = {
  answer: string;
  attachments: Attachment[];
  LitstOfEquations?: EquationRecord[];
  answeredDate: string;
  /** Handed in, here or elsewhere. */
  submitted: boolean;
  /** Changed since. */
  edited: boolean;
  /** Handed in as it stands here, but the server does not have it yet. */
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
 * Whose text is newer: that of this device, or what a service, a reply or a row tells. Own words stay until the server has
 * them, and files until they are sent. All else is taken as told: the educator's marks, the ids, and another device's newer text.
 */
export function merge<Answer extends Words>(own: Answer | undefined, told: Answer): Answer {
  if (!own) return told;
  const { answer, attachments, LitstOfEquations = [], submitted, edited, isOnItsWay } = own;
  const known = new Set(told.attachments.map(({ file }) => file.uri));
  const coming = attachments.filter(({ id, file }) => !id && !known.has(file.uri));
  const isSame =
    answer === told.answer && toJson(LitstOfEquations) === toJson(told.LitstOfEquations ?? []);
  // An educator may speak where nobody has answered.
  const theirs = told.submitted ? instantOf(told.answeredDate) : 0;
  const ours = instantOf(own.answeredDate);
  // An empty field is an answer only where something was handed in before.
  const isWritten = submitted || answer !== '' || LitstOfEquations.length > 0;
  const isUnsent = isOnItsWay || (edited && isWritten);
  const stays = isUnsent || (submitted && ours >= theirs);
  if (!stays || (isSame && !coming.length)) {
    // A list of the same answer may have been made before a file arrived there.
    const isNews = !submitted || theirs > ours;
    const files = isNews ? [...told.attachments, ...coming] : attachments;
    return { ...told, attachments: files, edited: told.edited || (edited && coming.length > 0) };
  }
  return {
    ...told,
    answer,
    attachments,
    LitstOfEquations,
    // Another device has answered since: then these words are handed in like first ones, below that answer.
    submitted: submitted && !(edited && theirs > ours),
    edited,
    isOnItsWay,
    // A newer text never has an older date.
    answeredDate: isUnsent && theirs >= ours ? formatISO(theirs + 1000) : own.answeredDate,
  };
}
