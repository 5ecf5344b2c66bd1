import type { Task } from 'redux-saga';
import * as saga from 'redux-saga/effects';
import type { LeApi } from '../../services/LeApi';
import type { ApiReply } from '../../services/request';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { EventLog } from '../../shell/store/EventLog';
import { call, delay, type Flow, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../widgets/ToastHelper';
import { Database } from '../Database';
import { JOB_TYPE_ANSWER_UPSERT, type JobOf } from '../JobTypes';
import type { AnswerSubmission } from '../submissions';
import { keepReply } from './answerReply';
import {
  failSilently,
  isCurrent,
  type JobEnd,
  type JobHandlers,
  problemOf,
  type Sender,
  unanswered,
} from './handling';
import { queueMissingMediaDownloads, tooLargeFiles } from './uploads';

type AnswerJob = JobOf<typeof JOB_TYPE_ANSWER_UPSERT>;

const TOO_LATE = [
  'The time is expired. You cannot save this answer',
  'The Le got Expired. you cannot submit the answer.',
];

export const topicOf = (sessionId: number, questionId: number) =>
  `answer ${sessionId}.${questionId}`;
/** The end of a timed lesson waits until its answers are there: after it the server takes none. */
export const answersOf = (sessionId: number) => `answers of ${sessionId}`;

export const answerJobs = (leApi: LeApi): JobHandlers => ({
  [JOB_TYPE_ANSWER_UPSERT]: {
    handle: (job, sender) => handleAnswerUpsertJob(leApi, job, sender),
    place: ({ sessionId, questionId }) => ({
      topic: topicOf(sessionId, questionId),
      holds: [answersOf(sessionId)],
    }),
  },
});

export function* handleAnswerUpsertJob(leApi: LeApi, job: AnswerJob, sender: Sender): Flow<JobEnd> {
  const { data: sent, createdBy } = job;
  const reply = yield* call(
    leApi.submitAnswer,
    sender.token,
    sent.sessionId,
    sent.questionId,
    sent.answer,
    sent.answeredDate,
    sent.startTime,
    sent.endTime,
    sender.roleKey,
    sent.LitstOfEquations,
  );
  const wait = unanswered(reply);
  if (wait) {
    yield* mark(job, false);
    return wait;
  }
  if (!reply.ok || !reply.data) {
    return refuse(reply, yield* mark(job, true));
  }

  const told = reply.data;
  const refused = yield* call(tooLargeFiles, sent.files);
  // Replies get to the disk while the next answers are under way. After a kill in between these jobs are sent once more, as
  // if no reply had come.
  const kept = Database.noteDown(() => keepReply(job, told, refused));
  tell(sent, kept.uploads, refused.size);
  if (kept.answer && (yield* isCurrent(createdBy))) {
    yield* put(ActionCreators.leSetAnswer(kept.answer));
    yield* refresh(job, told.LeId ?? 0);
  }
  try {
    const addresses = kept.elsewhere.map(({ file }) => file.path);
    yield* call(queueMissingMediaDownloads, addresses, createdBy);
  } catch (error) {
    EventLog.logError(error);
  }
  return 'done';
}

/**
 * An answer that the server refuses can be handed in again; one that only waits for a reply counts as handed in, as it
 * does offline. Says whether the learner is looking on.
 */
function* mark({ data, createdBy }: AnswerJob, edited: boolean): Flow<boolean> {
  const { sessionId, questionId, answer } = data;
  const row = Database.fetchEntity(
    'Answer',
    Database.getAnswerPK(createdBy, sessionId, questionId),
  );
  if (!row || row.edited || row.answer !== answer) return false;
  if (edited) Database.updateEntity('Answer', { id: row.id, edited });
  const shown = (yield* select(StoreSelectors.getLeAnswers))[`${sessionId}.${questionId}`];
  const isShown =
    !shown || (edited ? shown.edited && !shown.isOnItsWay : shown.submitted && !shown.edited);
  if (isShown || !(yield* isCurrent(createdBy))) return false;
  yield* put(ActionCreators.leSetAnswer({ ...row, edited }));
  return !!shown.isOnItsWay && !data.hideNotification;
}

function refuse(reply: ApiReply, isWatched: boolean): JobEnd {
  if (!TOO_LATE.includes(problemOf(reply))) {
    EventLog.logError(problemOf(reply));
    if (isWatched) ToastHelper.showError('Error', 'Your answer was not accepted. Try again later.');
    return 'kept';
  }
  ToastHelper.showError('Error', 'Timer has expired, submission is not allowed.');
  return failSilently(problemOf(reply));
}

function tell(
  { sessionId, hideNotification }: AnswerSubmission,
  uploads: number | 'tooMany',
  tooLarge: number,
) {
  const { showError, showInfo } = ToastHelper;
  if (tooLarge) showError('File size exceeded maximum file size!');
  if (uploads === 'tooMany') {
    showError('Error', 'Please attach only 7 files at a time. Attachments not synced');
  }
  if (tooLarge || uploads === 'tooMany') {
    showInfo(
      'Answer saved!',
      'Your answer is submitted, but one of your files have exceeded the maximum file size limit and has been removed.',
    );
  } else if (!hideNotification) {
    if (sessionId === 0) showInfo('Answer saved');
    else showInfo(uploads ? 'Sync in progress' : 'Answer sent!');
  }
}

const ANSWERS_CEASE = 1000;
/** The lessons, each in its session, to which answers have just arrived. */
const answered = new Map<string, { LeId: number; SessionId: number }>();
let asking: Task | undefined;

/**
 * The lesson's progress and the educators' comments are asked for when no more answers arrive: after a week without a
 * network there may be hundreds.
 */
function* refresh({ data: sent, createdBy }: AnswerJob, leId: number): Flow {
  const { sessionId, questionId } = sent;
  yield* put(ActionCreators.leUpdateAnswerCompletion(sessionId, questionId));
  answered.set(`${sessionId}.${leId}`, { LeId: leId, SessionId: sessionId });
  if (asking) yield saga.cancel(asking);
  asking = (yield saga.spawn(askForProgress, createdBy)) as Task;
}

function* askForProgress(roleKey: string): Flow {
  yield* delay(ANSWERS_CEASE);
  const lessons = [...answered.values()];
  answered.clear();
  if (!(yield* isCurrent(roleKey))) return;
  for (const { LeId, SessionId } of lessons) {
    yield* put(ActionCreators.leListCompletionAttempt('Library', [{ LeId, SessionId }]));
    yield* put(ActionCreators.leListLeCommentsAttempt(SessionId, LeId));
    if ((yield* select(StoreSelectors.getSelectedLe)) === String(LeId))
      yield* put(ActionCreators.sessionResultStatusAttempt(SessionId, LeId));
  }
}
