import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { nextTimestamp } from '../../storage/serverDate';
import { parseTimerTime } from '../lessonRules';
import type { AnswerDraft } from '../state/LeAnswers';
import type { AnswerEntry } from '../state/PlayerState';

/** Selects a single answer instead of all, so that typing into one answer doesn't re-render the other questions. */
export const selectAnswer = (state: RootState, sessionId: number, questionId: number) =>
  StoreSelectors.getLeAnswers(state)[`${sessionId}.${questionId}`];

/**
 * False for an answer without text, files or equations, unless it replaces a submitted one. A saved multiple-choice
 * answer always counts, because its text lists all choices.
 */
export const countsAsAnswer = ({ answer, attachments, LitstOfEquations, submitted }: AnswerEntry) =>
  submitted || answer !== '' || attachments.length > 0 || LitstOfEquations.length > 0;

/**
 * Returns the date for an answer that is being edited: the current time, but never later than the end of the lesson's
 * timer. If the device was asleep when the timer ended, the app notices the end a moment later, and text that is typed
 * until then must still count as written in time.
 */
export function getEditDate(
  state: RootState,
  { sessionId, leId }: { sessionId: number; leId: number },
  previousDate?: string,
  minGapMs?: number,
) {
  const { timerStatus, endTime } = StoreSelectors.getLeTimer(state, sessionId, leId);
  return nextTimestamp(
    previousDate,
    minGapMs,
    timerStatus === 2 ? parseTimerTime(endTime) : undefined,
  );
}

/** Returns the part of an answer that the learner writes. The rest comes from the server. */
export function toAnswerDraft(
  sessionId: number,
  questionId: number,
  entry: AnswerEntry,
): AnswerDraft {
  const { answer, attachments: files, LitstOfEquations, answeredDate, edited } = entry;
  return { sessionId, questionId, answer, files, LitstOfEquations, answeredDate, edited };
}
