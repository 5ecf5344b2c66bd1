import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { AnswerDraft } from '../state/LeAnswers';
import type { AnswerEntry } from '../state/PlayerState';

/** Read by itself, so that what is typed in one answer does not draw the others again. */
export const answerOf = (state: RootState, sessionId: number, questionId: number) =>
  StoreSelectors.getLeAnswers(state)[`${sessionId}.${questionId}`];

/** What is the learner's own in an answer: the rest of it, the server and the educator say. */
export function draftOf(sessionId: number, questionId: number, entry: AnswerEntry): AnswerDraft {
  const { answer, attachments: files, LitstOfEquations, answeredDate, edited } = entry;
  return { sessionId, questionId, answer, files, LitstOfEquations, answeredDate, edited };
}
