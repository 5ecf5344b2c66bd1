import { type ApiReply, isRefusal } from '../../services/request';
import { EventLog } from '../../shell/store/EventLog';
import { type Flow, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../widgets/ToastHelper';
import type { JobKind, JobOf, JobPayloads } from '../JobTypes';

/** How a handler leaves its job. */
export type JobEnd =
  /** It is over, and is deleted. */
  | 'done'
  /** No answer came: it stays as it is, and so does what depends on it. */
  | 'later'
  /** The same, because the service no longer takes the user's token. */
  | 'signedOut'
  /** Refused and kept, until a newer job on the same topic takes its place. */
  | 'kept'
  /** Refused and counted: deleted past the limit. */
  | 'failed';

/** The job's owner, as a request names them: a reply is filed under the job's `createdBy`, whoever is here by then. */
export type Sender = { token: string; roleKey: string };

/** The screen of one role never shows another's records. */
export function* isCurrent(roleKey: string): Flow<boolean> {
  return roleKey === (yield* select(StoreSelectors.getUserGroupExtId));
}

/** Of all the roles of whoever is signed in, the current one included. */
export function* ownRoleKeys(): Flow<string[]> {
  return (yield* select(({ user }) => user.roles.roles)).map(({ ExtId }) => ExtId);
}

/**
 * What a job has to do with others: as long as no answer comes to it, those do not run that are on its topic, or that wait
 * for this topic or for something else that it holds.
 */
export type Place = {
  /** Jobs on one topic go in order; the newest says all that the earlier ones said. */
  topic?: string;
  holds?: string[];
  waitsFor?: string[];
};

export type JobHandler<Kind extends JobKind> = {
  handle: (job: JobOf<Kind>, sender: Sender) => Flow<JobEnd>;
  place?: (data: JobPayloads[Kind]) => Place;
};
export type JobHandlers = { [Kind in JobKind]?: JobHandler<Kind> };

/** How the job ends when the reply is neither a yes nor a no; nothing when it is one. */
export function unanswered(reply: ApiReply): 'later' | 'signedOut' | undefined {
  if (reply.status === 401) return 'signedOut';
  return reply.ok || isRefusal(reply) ? undefined : 'later';
}

export const problemOf = (reply: ApiReply) =>
  reply.ok ? 'No API response' : (reply.data?.Message ?? reply.problem);

export function failSilently(problem: unknown): 'failed' {
  EventLog.logError(problem);
  return 'failed';
}

export function failAndNotify(problem: string, message = '', title = ''): 'failed' {
  ToastHelper.showError(title || 'Failed!', message || problem);
  return failSilently(problem);
}
