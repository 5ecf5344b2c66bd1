import { Database } from '../../App/storage/Database';
import type { Answer } from '../../App/storage/StoredRecords';
import type { SqlValue } from '../../App/storage/types';
import { currentSchema } from '../../App/storage/versions';

export const createAnswer = (questionId: number): Answer => ({
  ...Database.newAnswer({ sessionId: 5, questionId, answer: '', answeredDate: '' }, 'role'),
  answer: `Water rises because it is lighter when it is warm, ${questionId}.`,
  attachments: '[]',
  attachmentsEducator: '[]',
  LitstOfEquations: '[]',
  Points: 1,
  MaxPoints: 2,
  edited: false,
});

const columns = Object.keys(currentSchema.Answer?.fields ?? {});
export const answerTable = { Answer: currentSchema.Answer ?? { key: '', fields: {} } };
export const UPSERT_SQL = `INSERT OR REPLACE INTO Answer VALUES (${columns.map(() => '?').join(', ')})`;

/** Returns the values of an answer for `UPSERT_SQL`, in the order of the columns. */
export function valuesOf(answer: Answer): SqlValue[] {
  const values = Object.fromEntries(Object.entries(answer));
  return columns.map((name) =>
    typeof values[name] === 'boolean' ? Number(values[name]) : (values[name] ?? null),
  );
}
