import { format } from 'date-fns/format';
import { formatISO } from 'date-fns/formatISO';
import type { EquationRecord } from '../../storage/records';
import type { Attachment, JournalSubmission } from '../../storage/submissions';

const TAGS = /<\S[^>]*>/g;
const ENTITIES = /&\w{1,6};/g;

/** An entry of the journal with what was answered, named after the question. */
export function journalOf(
  question: string,
  answer: string,
  files: Attachment[],
  LitstOfEquations: EquationRecord[],
): JournalSubmission {
  const now = new Date();
  const date = formatISO(now);
  return {
    name: question.replace(TAGS, '').replace(ENTITIES, '').trim() || format(now, 'PPP p'),
    content: answer,
    files: files.map(({ file }) => file),
    LitstOfEquations,
    answeredDate: date,
    journalDate: date,
  };
}
