import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';

/** Read by itself, so that what is typed in one answer does not draw the others again. */
export const answerOf = (state: RootState, sessionId: number, questionId: number) =>
  StoreSelectors.getLeAnswers(state)[`${sessionId}.${questionId}`];
