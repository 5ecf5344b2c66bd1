import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { dateAfter } from '../../storage/serverDate';
import { readTimerTime } from '../lessonRules';
import type { AnswerDraft } from '../state/LeAnswers';
import type { AnswerEntry } from '../state/PlayerState';

/** Read by itself, so that what is typed in one answer does not draw the others again. */
export const answerOf = (state: RootState, sessionId: number, questionId: number) =>
  StoreSelectors.getLeAnswers(state)[`${sessionId}.${questionId}`];

/**
 * The date of what is written now. A device that has slept over a lesson's end hears of it a moment later: what is written
 * until then was written at the end.
 */
export function dateOfEdit(
  state: RootState,
  { sessionId, leId }: { sessionId: number; leId: number },
  before?: string,
  step?: number,
) {
  const { timerStatus, endTime } = StoreSelectors.getLeTimer(state, sessionId, leId);
  return dateAfter(before, step, timerStatus === 2 ? readTimerTime(endTime) : undefined);
}

/** What is the learner's own in an answer: the rest of it, the server and the educator say. */
export function draftOf(sessionId: number, questionId: number, entry: AnswerEntry): AnswerDraft {
  const { answer, attachments: files, LitstOfEquations, answeredDate, edited } = entry;
  return { sessionId, questionId, answer, files, LitstOfEquations, answeredDate, edited };
}
