import * as saga from 'redux-saga/effects';
import type { UserApi } from '../../services/UserApi';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { AppConfig } from '../../shell/store/Config';
import { checkIsConnected } from '../../shell/store/connection';
import { EventLog } from '../../shell/store/EventLog';
import { call, type Flow, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../widgets/ToastHelper';
import { Database } from '../Database';
import {
  JOB_TYPE_LE_MEDIA_DOWNLOAD,
  JOB_TYPE_MEDIA_DOWNLOAD,
  JOB_TYPE_SWITCH_ROLE,
  type JobKind,
  type JobOf,
  readJob,
} from '../JobTypes';
import type { BgTask } from '../StoredRecords';
import { type JobEnd, type JobHandlers, ownRoleKeys, type Place, type Sender } from './handling';

const FIRST_PAUSE = 5000;
const LONGEST_PAUSE = 300_000;
/** A job was queued, the network or the user came back; or somebody's role, and with it their work, is known. */
const OCCASIONS = ['APP_PROCESS_BG_JOBS', 'USER_GET_PROFILE_SUCCESS'];

/** What one run has met so far. The next one starts afresh. */
type Run = {
  /** Jobs that are not to be tried again. */
  passed: Set<string>;
  /** Topics whose jobs wait for an answer to an earlier one. */
  held: Set<string>;
  /** By topic, the job that was refused and kept. */
  refused: Map<string, string>;
  /** Topics of jobs of whose end the disk may not know yet. */
  ended: Set<string>;
};

type Next = Required<Place> & { task: BgTask; handle: (sender: Sender) => Flow<JobEnd> };

function withHandler<Kind extends JobKind>(
  task: BgTask,
  job: JobOf<Kind>,
  handlers: JobHandlers,
): Next | undefined {
  const handler = handlers[job.type];
  if (!handler) return undefined;
  const { topic = job.id, holds = [], waitsFor = [] } = handler.place?.(job.data) ?? {};
  return { task, topic, holds, waitsFor, handle: (sender) => handler.handle(job, sender) };
}

/** Read anew for each job: while one runs, others come, go, and change hands. */
function oldestTask({ passed }: Run, roleKey: string, ownRoles: string[]) {
  const owners = [
    { createdBy: roleKey },
    { createdBy: '' },
    // A switch made offline stands under the role that it led to. The server has not heard of that role yet, and so it
    // may not be the current one any more.
    ...ownRoles.map((createdBy) => ({ createdBy, type: JOB_TYPE_SWITCH_ROLE })),
  ];
  const uploads = {
    type: { not: JOB_TYPE_LE_MEDIA_DOWNLOAD },
    any: [{ type: { not: JOB_TYPE_MEDIA_DOWNLOAD }, any: owners }],
  };
  const find = (where: Parameters<typeof Database.fetchEntities<'BgTask'>>[1]) =>
    Database.fetchEntities('BgTask', where, {
      sort: 'createdAt',
      limit: passed.size + 1,
      omit: ['data'],
    }).find(({ id }) => !passed.has(id));
  // What people wrote goes before the next file that comes down.
  const found = find(uploads) ?? find({ any: owners });
  return found && Database.fetchEntity('BgTask', found.id);
}

/** A job without a handler is kept: an older app may have queued it, or a newer one may know it. */
function nextJob(run: Run, handlers: JobHandlers, roleKey: string, ownRoles: string[]) {
  while (true) {
    const task = oldestTask(run, roleKey, ownRoles);
    if (!task) return undefined;
    const job = readJob(task);
    const next = job && withHandler(task, job, handlers);
    const waits = next && [next.topic, ...next.waitsFor].some((topic) => run.held.has(topic));
    if (next && !waits) return next;
    passOver(run, task, next);
  }
}

const isThere = (id: string) => Database.fetchEntity('BgTask', id) !== undefined;

/** Most handlers have deleted their job together with what they stored, and each commit waits for the disk. */
function remove(id: string) {
  if (isThere(id)) Database.deleteEntity('BgTask', id);
}

function passOver({ passed, held }: Run, { id }: BgTask, next?: Next) {
  passed.add(id);
  for (const topic of next ? [next.topic, ...next.holds] : []) held.add(topic);
}

function settle(run: Run, next: Next, end: JobEnd) {
  const { id, retryCount } = next.task;
  if (end === 'later' || end === 'signedOut') passOver(run, next.task, next);
  else if (end === 'kept') {
    run.passed.add(id);
    run.refused.set(next.topic, id);
  } else if (end === 'done' || retryCount >= AppConfig.bgRetryCount) remove(id);
  else if (isThere(id)) Database.updateEntity('BgTask', { id, retryCount: retryCount + 1 });
}

/**
 * After a kill a job whose end had not reached the disk is sent again: what had to come after it must not have gone before.
 */
const follows = ({ ended }: Run, { topic, waitsFor }: Next) =>
  [topic, ...waitsFor].some((each) => ended.has(each));

/** Whether only this job waits for an answer, or nobody would get one now. */
function* canGoOn(end: JobEnd, userApi: UserApi, { token }: Sender): Flow<boolean> {
  if (end === 'signedOut') return (yield* call(userApi.getUserRoles, token)).status !== 401;
  return end !== 'later' || (yield* checkIsConnected(userApi));
}

function* attempt(next: Next, sender: Sender): Flow<JobEnd> {
  try {
    return yield* next.handle(sender);
  } catch (error) {
    // A fault of ours is no reason to lose what somebody wrote.
    EventLog.logError(error);
    return 'later';
  }
}

/** Nothing also for a user whose roles are not known yet: the jobs wait. */
function* currentSender(): Flow<Sender | undefined> {
  const token = yield* select(StoreSelectors.getAuthAccessToken);
  const roleKey = yield* select(StoreSelectors.getUserGroupExtId);
  return token && roleKey ? { token, roleKey } : undefined;
}

/** One run through the queue. Answers whether jobs are left that only wait for an answer. */
export function* handleJobs(handlers: JobHandlers, userApi: UserApi): Flow<boolean> {
  const run: Run = { passed: new Set(), held: new Set(), refused: new Map(), ended: new Set() };
  let isOver = false;
  let isShown = false;
  while (true) {
    const isOnline = yield* select(StoreSelectors.getAppIsOnline);
    const sender = yield* currentSender();
    const ownRoles = yield* ownRoleKeys();
    const next: Next | undefined =
      sender && !isOver ? nextJob(run, handlers, sender.roleKey, ownRoles) : undefined;
    if (sender && next && isOnline && follows(run, next)) {
      yield* call(Database.flushed);
      run.ended.clear();
    } else if (sender && next && isOnline) {
      if (!isShown) yield* put(ActionCreators.appSetBgActivity(true));
      isShown = true;
      const older = run.refused.get(next.topic);
      if (older) remove(older);
      const end: JobEnd = yield* attempt(next, sender);
      settle(run, next, end);
      for (const topic of [next.topic, ...next.holds]) run.ended.add(topic);
      isOver = !(yield* canGoOn(end, userApi, sender));
    } else if (isShown) {
      if (next) ToastHelper.showWarning('Error', 'Unable to sync, will try again later.');
      isOver ||= !isOnline;
      isShown = false;
      yield* put(ActionCreators.appSetBgActivity(false));
    } else {
      // Nothing is awaited between the last look into the queue and the wait for the next occasion: a job queued in
      // between would lie there unseen.
      return run.held.size > 0;
    }
  }
}

/** The single consumer of the queue. Occasions that come during a run are dropped: the run sees new jobs by itself. */
export function* watchJobs(handlers: JobHandlers, userApi: UserApi): Flow {
  let pause = 0;
  while (true) {
    const { isDue } = (yield saga.race({
      occasion: saga.take(OCCASIONS),
      ...(pause ? { isDue: saga.delay(pause) } : {}),
    })) as { isDue?: true };
    let isWaiting = true;
    try {
      isWaiting = yield* handleJobs(handlers, userApi);
    } catch (error) {
      EventLog.logError(error);
      yield* put(ActionCreators.appSetBgActivity(false));
    }
    if (!isWaiting) pause = 0;
    else pause = isDue ? Math.min(pause * 2, LONGEST_PAUSE) : FIRST_PAUSE;
  }
}
