import { formatISO } from 'date-fns/formatISO';
import type { LeApi } from '../../services/LeApi';
import type { ApiReply } from '../../services/request';
import { ActionCreators, type AppAction } from '../../shell/ActionCreators';
import { call, type Flow, put } from '../../shell/flows';
import { ToastHelper } from '../../widgets/ToastHelper';
import {
  JOB_TYPE_END_OVERALL_TIMER,
  JOB_TYPE_START_INDIVIDUAL_TIMER,
  JOB_TYPE_START_OVERALL_TIMER,
} from '../JobTypes';
import { answersOf, isCurrent } from './AnswerJobs';
import { type JobEnd, type JobHandlers, unanswered } from './handling';

const MINUTE = 60_000;

/** The timers' times are in UTC without saying so, with seven digits of a second. */
const utc = (time: string) => `${time.slice(0, 'YYYY-MM-DDTHH:mm:ss'.length)}Z`;

const timerOf = (sessionId: number, leId: number) => `timer ${sessionId}.${leId}`;

/** The server's times take the place of the device's, where they are shown. */
function* adopt<Data>(
  owner: string,
  reply: ApiReply<Data>,
  toAction: (data: Data) => AppAction,
): Flow<JobEnd> {
  const wait = unanswered(reply);
  if (wait) return wait;
  if (reply.ok && reply.data && (yield* isCurrent(owner))) yield* put(toAction(reply.data));
  return 'done';
}

/** A refused request is over, silently: the learner keeps the times that this device reckons with. */
export const timerJobs = (leApi: LeApi): JobHandlers => ({
  [JOB_TYPE_START_INDIVIDUAL_TIMER]: {
    *handle({ data: { sessionId, qId, startTime }, createdBy }, { token, roleKey }) {
      const { startIndividualTimer } = leApi;
      const reply = yield* call(startIndividualTimer, token, sessionId, qId, startTime, roleKey);
      return yield* adopt(createdBy, reply, ({ StartTime, EndTime }) =>
        ActionCreators.leStartIndividualTimerSuccess(
          sessionId,
          qId,
          utc(StartTime),
          utc(EndTime),
          true,
        ),
      );
    },
  },
  [JOB_TYPE_START_OVERALL_TIMER]: {
    place: ({ sessionId, leId }) => ({ topic: timerOf(sessionId, leId) }),
    *handle({ data: { sessionId, leId, startTime }, createdBy }, { token, roleKey }) {
      const { startOverallTimer } = leApi;
      const reply = yield* call(startOverallTimer, token, sessionId, leId, startTime, roleKey);
      return yield* adopt(createdBy, reply, ({ StartTime, CurrentServerTime, EndTime }) => {
        const [start, now, end] = [utc(StartTime), utc(CurrentServerTime), utc(EndTime)] as const;
        const status = Date.parse(end) - Date.parse(now) >= MINUTE ? 2 : 3;
        return ActionCreators.leStartOverallTimerSuccess(sessionId, leId, start, end, status, true);
      });
    },
  },
  [JOB_TYPE_END_OVERALL_TIMER]: {
    place: ({ sessionId, leId }) => ({
      topic: timerOf(sessionId, leId),
      waitsFor: [answersOf(sessionId)],
    }),
    *handle({ data: { sessionId, leId, endTime }, createdBy }, { token, roleKey }) {
      const { endOverallTimer } = leApi;
      const reply = yield* call(endOverallTimer, token, sessionId, leId, endTime, roleKey);
      return yield* adopt(createdBy, reply, () => {
        ToastHelper.showInfo('Success!', 'LE submitted!');
        return ActionCreators.leEndOverallTimerSuccess(sessionId, leId, formatISO(new Date()));
      });
    },
  },
});
