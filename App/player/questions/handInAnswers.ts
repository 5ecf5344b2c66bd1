import { ActionCreators } from '../../shell/store/ActionCreators';
import { type Flow, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Database } from '../../storage/Database';
import { handleAnswerUpsert } from '../../storage/jobs/SubmissionFlows';
import { fromJson } from '../../storage/json';

function* handInAsGuest(sessionId: number): Flow {
  for (const [key, answer] of Object.entries(yield* select(StoreSelectors.getLeAnswers))) {
    const questionId = Number(key.split('.')[1]);
    if (answer.edited && key === `${sessionId}.${questionId}`) {
      const data = { ...answer, sessionId, questionId, submitted: true, edited: false };
      yield* put(ActionCreators.leSetAnswer(data));
    }
  }
}

/**
 * Hands in every answer of the lesson that was changed since it was last handed in, open or not; with an end, only those
 * that were written before it.
 */
export function* handInAnswers(sessionId: number, leId: number, end = Infinity): Flow {
  if (yield* select(StoreSelectors.getAuthGuestStatus)) return yield* handInAsGuest(sessionId);
  const createdBy = yield* select(StoreSelectors.getUserGroupExtId);
  if (!createdBy) return;
  const points = yield* select(StoreSelectors.getLeAllQuestionIdsInLe, leId);
  const questions = new Set(Object.values(points).flat());
  const rows = Database.fetchEntities('Answer', { createdBy, sessionId, edited: true });
  for (const row of rows) {
    if (!questions.has(row.questionId) || Date.parse(row.answeredDate) > end) continue;
    yield* handleAnswerUpsert({
      sessionId,
      questionId: row.questionId,
      leId,
      answer: row.answer,
      files: fromJson(row.attachments) ?? [],
      files2: fromJson(row.attachmentsEducator) ?? [],
      LitstOfEquations: fromJson(row.LitstOfEquations) ?? [],
      // When it was written: the server takes nothing that was written after the end.
      answeredDate: row.answeredDate,
      edited: false,
      startTime: null,
      endTime: null,
      hideNotification: true,
      createdBy,
    });
    const handedIn = Database.fetchEntity('Answer', row.id);
    if (handedIn) yield* put(ActionCreators.leSetAnswer(handedIn));
  }
  yield* put(ActionCreators.leGetAnswerCompletionAttempt(leId, sessionId));
}
