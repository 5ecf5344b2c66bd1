import { format } from 'date-fns/format';
import { formatISO } from 'date-fns/formatISO';
import type { AnswerEntry } from '../library/le/LeState';
import type { JournalSubmission } from '../storage/submissions';

const TAGS = /<\S[^>]*>/g;
const ENTITIES = /&\w{1,6};/g;

/** An entry of the journal with what was answered, named after the question. */
export function journalOf(
  question: string,
  answer: string,
  entry: Pick<AnswerEntry, 'attachments' | 'LitstOfEquations'> | undefined,
): JournalSubmission {
  const now = new Date();
  const date = formatISO(now);
  return {
    name: question.replace(TAGS, '').replace(ENTITIES, '').trim() || format(now, 'PPP p'),
    content: answer,
    files: (entry?.attachments ?? []).map(({ file }) => file),
    LitstOfEquations: entry?.LitstOfEquations ?? [],
    answeredDate: date,
    journalDate: date,
  };
}
