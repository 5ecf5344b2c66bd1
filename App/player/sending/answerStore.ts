// Reads and writes the answers to lesson questions in the device's database.
import { Database } from '../../storage/Database';
import { toAnswerEntry } from '../state/LeAnswers';
import type { AnswerEntry } from '../state/PlayerState';

export type AnswerWithIds = AnswerEntry & { sessionId: number; questionId: number };

export function readAnswer(roleKey: string, sessionId: number, questionId: number) {
  const row = Database.fetchEntity('Answer', Database.getAnswerPK(roleKey, sessionId, questionId));
  return row && { sessionId, questionId, ...toAnswerEntry(row) };
}

export function writeAnswer(roleKey: string, answer: AnswerWithIds) {
  const { attachments: files, attachmentsEducator: files2 } = answer;
  Database.updateEntity('Answer', Database.newAnswer({ ...answer, files, files2 }, roleKey));
}
