import { type LeState, marked, NO_LESSON, type PointCompletion } from '../../library/state/LeState';
import { questionIdsInPoint } from '../../library/state/tree';
import { EventLog } from '../../shell/store/EventLog';
import type { ActionOf, Handlers } from '../../shell/store/slices';
import type { LeTables } from '../../storage/EntitySchemas';

/** One lesson as `normalize` leaves it; `result` holds its id. */
export type NormalizedLe = { entities: Partial<LeTables>; result: number[] };

export const Actions = {
  leGetAttempt: (id: number, sessionId: number) =>
    ({ type: 'LE_GET_ATTEMPT', id, sessionId }) as const,
  /** Also counts the visit: call it only to dispatch. */
  leGetSuccess: (data: NormalizedLe) => {
    for (const id of data.result) EventLog.logViewLE(id);
    return { type: 'LE_GET_SUCCESS', data } as const;
  },
  leGetFailure: (errorMessage: string) => ({ type: 'LE_GET_FAILURE', errorMessage }) as const,
  leSyncAnswers: (id: number, sessionId: number) =>
    ({ type: 'LE_SYNC_ANSWERS', id, sessionId }) as const,
  /** `isMissing`: the page goes on with what the device has, and the server is asked again. */
  leSyncAnswersSuccess: (isMissing = false) =>
    ({ type: 'LE_SYNC_ANSWERS_SUCCESS', isMissing }) as const,
  leSyncStartReceive: (id: number, sessionId: number) =>
    ({ type: 'LE_SYNC_START_RECEIVED', id, sessionId }) as const,

  leGetAnswerCompletionAttempt: (leId: number, sessionId: number) =>
    ({ type: 'LE_GET_ANSWER_COMPLETION_ATTEMPT', leId, sessionId }) as const,
  leGetAnswerCompletionSuccess: (pointCompletionData: Record<string, PointCompletion>) =>
    ({ type: 'LE_GET_ANSWER_COMPLETION_SUCCESS', pointCompletionData }) as const,
  /** Counts the question's point afresh, so that its pin and tab are right at once. */
  leUpdateAnswerCompletion: (sessionId: number, qId: number) =>
    ({ type: 'LE_UPDATE_ANSWER_COMPLETION', sessionId, qId }) as const,

  sitemapStackReset: () => ({ type: 'SITEMAP_STACK_RESET' }) as const,
  sitemapStackPop: (id?: number) => ({ type: 'SITEMAP_STACK_POP', id }) as const,
  sitemapStackPush: (id: number) => ({ type: 'SITEMAP_STACK_PUSH', id }) as const,
  sitemapOpen: (isOpened: boolean) => ({ type: 'SITEMAP_OPEN', isOpened }) as const,
};

export const ACTION_HANDLERS: Handlers<LeState, ActionOf<typeof Actions>> = {
  LE_GET_ATTEMPT: (state) => marked(state, { attemptingGet: true, attemptingGetFailed: false }),
  LE_GET_SUCCESS: (state, { data }) => ({
    ...marked(state, { attemptingGet: false, attemptingGetFailed: false }),
    lesson: { ...NO_LESSON, ...data.entities },
    entities: { answers: state.entities.answers, timers: state.entities.timers, reflections: {} },
  }),
  LE_GET_FAILURE: (state) => marked(state, { attemptingGet: false, attemptingGetFailed: true }),
  LE_SYNC_ANSWERS: (state) => ({
    ...marked(state, { syncSuccess: false }),
    leScores: {},
    sessionResultStatus: {},
  }),
  LE_SYNC_ANSWERS_SUCCESS: (state, { isMissing }) =>
    marked(state, { syncSuccess: true, areAnswersMissing: isMissing }),

  LE_GET_ANSWER_COMPLETION_ATTEMPT: (state) => marked(state, { isGettingAnswerCompletion: true }),
  LE_GET_ANSWER_COMPLETION_SUCCESS: (state, { pointCompletionData }) => ({
    ...marked(state, { isGettingAnswerCompletion: false }),
    entities: { ...state.entities, pointAnswerCompletion: pointCompletionData },
  }),
  LE_UPDATE_ANSWER_COMPLETION(state, { sessionId, qId }) {
    const { answers, pointAnswerCompletion } = state.entities;
    const phase = state.lesson.phase[state.lesson.step[qId]?.LePhaseId ?? 0];
    const pointId = phase?.LePointId ?? 0;
    const before = pointAnswerCompletion?.[pointId];
    if (!before) return state;
    const submitted = questionIdsInPoint(state.lesson, pointId).filter(
      (id) => answers[`${sessionId}.${id}`]?.submitted,
    ).length;
    // Only the open point's answers are held, and an answer that was handed in stays so: never count down.
    const totalAnswered = Math.max(submitted, before.totalAnswered);
    if (totalAnswered === before.totalAnswered) return state;
    const { totalQuestions } = before;
    const percentDone = totalQuestions ? totalAnswered / totalQuestions : 0;
    const point = { ...before, totalAnswered, percentDone };
    return {
      ...state,
      entities: {
        ...state.entities,
        pointAnswerCompletion: { ...pointAnswerCompletion, [pointId]: point },
      },
    };
  },

  SITEMAP_STACK_RESET: (state) => (state.stack.length ? { ...state, stack: [] } : state),
  SITEMAP_STACK_PUSH: (state, { id }) =>
    state.stack.at(-1) === id
      ? state
      : { ...marked(state, { isSiteMapOpened: false }), stack: [...state.stack, id] },
  SITEMAP_STACK_POP: (state) =>
    state.stack.length ? { ...state, stack: state.stack.slice(0, -1) } : state,
  SITEMAP_OPEN: (state, { isOpened }) => marked(state, { isSiteMapOpened: isOpened }),
};
