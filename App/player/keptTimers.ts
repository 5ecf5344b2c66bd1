import type { LessonTimer, QuestionTimer } from '../library/le/LeState';
import { call, type Flow, handleInTurn, select } from '../shell/flows';
import { StoreSelectors } from '../shell/StoreSelectors';
import { fromJson } from '../storage/json';
import { KeyValue } from '../storage/KeyValue';

/** The timers of one lesson in one session, the questions' by question. */
export type KeptTimers = { lesson?: LessonTimer; questions?: Record<string, QuestionTimer> };

const keyOf = (roleKey: string, sessionId: number, leId: number) =>
  `timers ${roleKey} ${sessionId}.${leId}`;

/** What the device remembers, for when the server cannot be asked. */
export function* readTimers(sessionId: number, leId: number): Flow<KeptTimers> {
  const roleKey = yield* select(StoreSelectors.getUserGroupExtId);
  if (!roleKey) return {};
  const text = yield* call(() => KeyValue.getItem(keyOf(roleKey, sessionId, leId)));
  return (fromJson(text) as KeptTimers | undefined) ?? {};
}

/** A timer goes on while the app is closed: nobody gets the whole time again by starting it anew. */
function* keepTimers(sessionId: number, leId: number): Flow {
  const roleKey = yield* select(StoreSelectors.getUserGroupExtId);
  if (!roleKey || !leId) return;
  const timers = yield* readTimers(sessionId, leId);
  const lesson = yield* select(StoreSelectors.getLeTimer, sessionId, leId);
  const ids = Object.values(yield* select(StoreSelectors.getLeAllQuestionIdsInLe, leId)).flat();
  const questions = { ...timers.questions };
  for (const id of ids) {
    const timer = yield* select(StoreSelectors.getLeQuestionTimer, sessionId, id);
    if (timer) questions[id] = timer;
  }
  const kept: KeptTimers = { lesson: lesson.endTime ? lesson : timers.lesson, questions };
  yield* call(() => KeyValue.setItem(keyOf(roleKey, sessionId, leId), JSON.stringify(kept)));
}

const LESSON_TIMES = [
  'LE_START_OVERALL_TIMER_SUCCESS',
  'LE_END_OVERALL_TIMER_SUCCESS',
  'LE_UPDATE_OVERALL_TIMER_STATUS',
] as const;

export const watchTimes: (() => Flow)[] = [
  ...LESSON_TIMES.map(
    (type) => () => handleInTurn(type, ({ sessionId, leId }) => keepTimers(sessionId, leId)),
  ),
  () =>
    handleInTurn('LE_START_INDIVIDUAL_TIMER_SUCCESS', function* ({ sessionId }) {
      yield* keepTimers(sessionId, Number(yield* select(StoreSelectors.getSelectedLe)));
    }),
];
