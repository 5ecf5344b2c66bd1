import { startClock } from '../../services/clock';
import { EventLog } from '../../shell/store/EventLog';
import {
  call,
  type Flow,
  handleInTurn,
  select,
  spawn,
  waitForDatabase,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { KeyValue } from '../../storage/KeyValue';
import type { LessonTimer, QuestionTimer } from '../state/PlayerState';

// Saves timers on this device, so that restarting the app doesn't give the learner the full time again. The server also
// has the timers, but can't always be reached.

/** Returns the storage key of a timer, or '' for guests, whose timers are not saved. */
function* getTimerKey(kind: 'lesson' | 'question', sessionId: number, id: number): Flow<string> {
  const roleKey = yield* select(StoreSelectors.getUserGroupExtId);
  return roleKey ? `${kind} timer ${roleKey} ${sessionId}.${id}` : '';
}

function* readTimer<Timer>(key: string): Flow<Timer | undefined> {
  return key ? yield* call(() => KeyValue.read<Timer>(key)) : undefined;
}

function* saveTimer(key: string, timer: LessonTimer | QuestionTimer | undefined): Flow {
  if (key && timer?.endTime) yield* call(() => KeyValue.setItem(key, JSON.stringify(timer)));
}

export function* readLessonTimer(sessionId: number, leId: number): Flow<LessonTimer> {
  return (yield* readTimer<LessonTimer>(yield* getTimerKey('lesson', sessionId, leId))) ?? {};
}

export function* readQuestionTimer(
  sessionId: number,
  questionId: number,
): Flow<QuestionTimer | undefined> {
  return yield* readTimer<QuestionTimer>(yield* getTimerKey('question', sessionId, questionId));
}

const CLOCK_KEY = 'clock';
const startClockFlow = () =>
  spawn(function* () {
    yield* waitForDatabase();
    const savedOffsetMs = yield* call(() => KeyValue.read<number>(CLOCK_KEY));
    startClock(savedOffsetMs ?? 0, (offsetMs) => {
      KeyValue.setItem(CLOCK_KEY, String(offsetMs)).catch(EventLog.logError);
    });
  });

const LESSON_TIMER_ACTIONS = [
  'LE_START_OVERALL_TIMER_SUCCESS',
  'LE_END_OVERALL_TIMER_SUCCESS',
  'LE_UPDATE_OVERALL_TIMER_STATUS',
] as const;

export const TimerSaveFlows: (() => Flow)[] = [
  startClockFlow,
  ...LESSON_TIMER_ACTIONS.map((type) =>
    handleInTurn(type, function* ({ sessionId, leId }) {
      const timer = yield* select(StoreSelectors.getLeTimer, sessionId, leId);
      yield* saveTimer(yield* getTimerKey('lesson', sessionId, leId), timer);
    }),
  ),
  handleInTurn('LE_START_INDIVIDUAL_TIMER_SUCCESS', function* ({ sessionId, qId }) {
    const timer = yield* select(StoreSelectors.getLeQuestionTimer, sessionId, qId);
    yield* saveTimer(yield* getTimerKey('question', sessionId, qId), timer);
  }),
];
