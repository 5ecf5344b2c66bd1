import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { nextTimestamp } from '../../storage/serverDate';
import { readTimerTime } from '../lessonRules';
import type { AnswerDraft } from '../state/LeAnswers';
import type { AnswerEntry } from '../state/PlayerState';

/** Selects a single answer, so that typing into one doesn't re-render all others. */
export const answerOf = (state: RootState, sessionId: number, questionId: number) =>
  StoreSelectors.getLeAnswers(state)[`${sessionId}.${questionId}`];

/**
 * Returns the date for an answer that is being edited. If the device was asleep when the lesson's timer ended, the app
 * notices the end a moment later. What is written until then gets the date of the end, so that it still counts as
 * written in time.
 */
export function dateOfEdit(
  state: RootState,
  { sessionId, leId }: { sessionId: number; leId: number },
  previousDate?: string,
  minGapMs?: number,
) {
  const { timerStatus, endTime } = StoreSelectors.getLeTimer(state, sessionId, leId);
  return nextTimestamp(
    previousDate,
    minGapMs,
    timerStatus === 2 ? readTimerTime(endTime) : undefined,
  );
}

/** Returns the part of an answer that the learner writes. The rest comes from the server. */
export function draftOf(sessionId: number, questionId: number, entry: AnswerEntry): AnswerDraft {
  const { answer, attachments: files, LitstOfEquations, answeredDate, edited } = entry;
  return { sessionId, questionId, answer, files, LitstOfEquations, answeredDate, edited };
}
