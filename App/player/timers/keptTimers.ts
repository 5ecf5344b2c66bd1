import { startClock } from '../../services/clock';
import { EventLog } from '../../shell/store/EventLog';
import {
  aside,
  call,
  databaseIsOpen,
  type Flow,
  handleInTurn,
  select,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { KeyValue } from '../../storage/KeyValue';
import type { LessonTimer, QuestionTimer } from '../state/PlayerState';

// Timers are saved on the device, so that restarting the app doesn't give the learner the full time again. The server
// has them as well, but can't always be reached.

/** Returns '' for guests, whose timers are not saved. */
function* keyOf(kind: 'lesson' | 'question', sessionId: number, id: number): Flow<string> {
  const roleKey = yield* select(StoreSelectors.getUserGroupExtId);
  return roleKey ? `${kind} timer ${roleKey} ${sessionId}.${id}` : '';
}

function* read<Timer>(key: string): Flow<Timer | undefined> {
  return key ? yield* call(() => KeyValue.read<Timer>(key)) : undefined;
}

function* keep(key: string, timer: LessonTimer | QuestionTimer | undefined): Flow {
  if (key && timer?.endTime) yield* call(() => KeyValue.setItem(key, JSON.stringify(timer)));
}

export function* readLessonTimer(sessionId: number, leId: number): Flow<LessonTimer> {
  return (yield* read<LessonTimer>(yield* keyOf('lesson', sessionId, leId))) ?? {};
}

export function* readQuestionTimer(
  sessionId: number,
  questionId: number,
): Flow<QuestionTimer | undefined> {
  return yield* read<QuestionTimer>(yield* keyOf('question', sessionId, questionId));
}

const CLOCK = 'clock';
const keepClock = () =>
  aside(function* () {
    yield* databaseIsOpen();
    const known = yield* call(() => KeyValue.read<number>(CLOCK));
    startClock(known ?? 0, (ahead) => {
      KeyValue.setItem(CLOCK, String(ahead)).catch(EventLog.logError);
    });
  });

const LESSON_TIMES = [
  'LE_START_OVERALL_TIMER_SUCCESS',
  'LE_END_OVERALL_TIMER_SUCCESS',
  'LE_UPDATE_OVERALL_TIMER_STATUS',
] as const;

export const keptTimes: (() => Flow)[] = [
  keepClock,
  ...LESSON_TIMES.map((type) =>
    handleInTurn(type, function* ({ sessionId, leId }) {
      const timer = yield* select(StoreSelectors.getLeTimer, sessionId, leId);
      yield* keep(yield* keyOf('lesson', sessionId, leId), timer);
    }),
  ),
  handleInTurn('LE_START_INDIVIDUAL_TIMER_SUCCESS', function* ({ sessionId, qId }) {
    const timer = yield* select(StoreSelectors.getLeQuestionTimer, sessionId, qId);
    yield* keep(yield* keyOf('question', sessionId, qId), timer);
  }),
];
