import type { Task } from 'redux-saga';
import * as saga from 'redux-saga/effects';
import type { LeApi } from '../../services/LeApi';
import type { ApiReply } from '../../services/request';
import { ActionCreators } from '../../shell/ActionCreators';
import { AppConfig } from '../../shell/Config';
import { EventLog } from '../../shell/EventLog';
import { call, delay, type Flow, put, select } from '../../shell/flows';
import { StoreSelectors } from '../../shell/StoreSelectors';
import { ToastHelper } from '../../widgets/ToastHelper';
import { Database } from '../Database';
import {
  JOB_TYPE_ANSWER_ATTACHMENT_UPLOAD,
  JOB_TYPE_ANSWER_REMOVE_ATTACHMENT,
  JOB_TYPE_ANSWER_UPSERT,
  type JobKind,
  type JobOf,
  readJob,
} from '../JobTypes';
import { fromJson, toJson } from '../json';
import type { SubmittedAnswer } from '../records';
import type { Answer } from '../StoredRecords';
import type { AnswerSubmission, Attachment } from '../submissions';
import {
  failAndNotify,
  failSilently,
  type JobEnd,
  type JobHandlers,
  problemOf,
  type Sender,
  unanswered,
} from './handling';
import {
  isTooLarge,
  MOST_FILES,
  mediaCode,
  queueMediaDownload,
  queueMissingMediaDownloads,
  toLocalAttachments,
  uploadFile,
} from './uploads';

type AnswerJob = JobOf<typeof JOB_TYPE_ANSWER_UPSERT>;

const TOO_LATE = [
  'The time is expired. You cannot save this answer',
  'The Le got Expired. you cannot submit the answer.',
];

const topicOf = (sessionId: number, questionId: number) => `answer ${sessionId}.${questionId}`;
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
  [JOB_TYPE_ANSWER_ATTACHMENT_UPLOAD]: {
    handle: (job, sender) => handleAnswerAttachmentUploadJob(leApi, job, sender),
    place: ({ sessionId, questionId }) => ({ waitsFor: [topicOf(sessionId, questionId)] }),
  },
  [JOB_TYPE_ANSWER_REMOVE_ATTACHMENT]: {
    handle: (job, sender) => handleAnswerRemoveAttachmentJob(leApi, job, sender),
  },
});

/** The screen of one role never shows another's records. */
export function* isCurrent(roleKey: string): Flow<boolean> {
  return roleKey === (yield* select(StoreSelectors.getUserGroupExtId));
}

const storedAnswer = (roleKey: string, sessionId: number, questionId: number) =>
  Database.fetchEntity('Answer', Database.getAnswerPK(roleKey, sessionId, questionId));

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
    yield* mark(job, true);
    return refuse(reply);
  }

  const told = reply.data;
  const refused = yield* call(tooLargeFiles, sent.files);
  const kept = Database.inTransaction(() => keepReply(job, told, refused));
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
 * does offline.
 */
function* mark({ data, createdBy }: AnswerJob, edited: boolean): Flow {
  const { sessionId, questionId, answer } = data;
  const row = storedAnswer(createdBy, sessionId, questionId);
  if (!row || row.edited || row.answer !== answer) return;
  if (edited) Database.updateEntity('Answer', { id: row.id, edited });
  const shown = (yield* select(StoreSelectors.getLeAnswers))[`${sessionId}.${questionId}`];
  const isShown =
    !shown || (edited ? shown.edited && !shown.isOnItsWay : shown.submitted && !shown.edited);
  if (!isShown && (yield* isCurrent(createdBy)))
    yield* put(ActionCreators.leSetAnswer({ ...row, edited }));
}

function refuse(reply: ApiReply): JobEnd {
  if (!TOO_LATE.includes(problemOf(reply))) {
    EventLog.logError(problemOf(reply));
    return 'kept';
  }
  ToastHelper.showError('Error', 'Timer has expired, submission is not allowed.');
  return failSilently(problemOf(reply));
}

/** By their `uri`. */
async function tooLargeFiles(files: Attachment[]) {
  const refused = new Set<string>();
  for (const { id, file } of files) if (!id && (await isTooLarge(file))) refused.add(file.uri);
  return refused;
}

/** A text without an offset is the server's, in UTC. */
const instant = (date: string) =>
  Date.parse(/(?:Z|[+-]\d\d:?\d\d)$/.test(date) ? date : `${date}Z`) || 0;

/** The queued jobs of one kind and owner, read. */
const queued = <Kind extends JobKind>(type: Kind, createdBy: string) =>
  Database.fetchEntities('BgTask', { type, createdBy }).flatMap((task) => {
    const job = readJob(task);
    return job?.type === type ? [job as JobOf<Kind>] : [];
  });

/** Files that the answer has on the server but not here: they came from another device. */
function filesFromElsewhere(told: SubmittedAnswer, known: Attachment[], roleKey: string) {
  if (!told.SessionAttachment?.length) return [];
  const ids = new Set(known.map(({ id }) => id));
  const paths = new Set(known.map(({ file }) => file.uri));
  // The user has taken them out already; the server hears of it a little later.
  const leaving = new Set(
    queued(JOB_TYPE_ANSWER_REMOVE_ATTACHMENT, roleKey).map(({ data }) => data.id),
  );
  return toLocalAttachments(
    told.SessionAttachment.filter(
      ({ Id, IsDelete, ImagePath = '' }) =>
        !IsDelete &&
        !leaving.has(Id) &&
        !ids.has(Id) &&
        !paths.has(encodeURI(ImagePath)) &&
        !paths.has(encodeURIComponent(ImagePath)),
    ),
  );
}

/** Whether the learner has gone on since: then the text, the equations and the new files are theirs. */
const isNewer = (row: Answer, files: Attachment[], sent: AnswerSubmission) =>
  row.answer !== sent.answer ||
  row.LitstOfEquations !== toJson(sent.LitstOfEquations ?? []) ||
  files.some(({ id, file }) => !id && !sent.files.some((each) => each.file.uri === file.uri));

/**
 * Stores what the server answered, queues the new files and ends the job, all or nothing: whenever the app is killed, no
 * reply is applied twice and no file is forgotten.
 */
function keepReply(job: AnswerJob, told: SubmittedAnswer, refused: Set<string>) {
  const { data: sent, createdBy } = job;
  const { sessionId, questionId } = sent;
  const id = Database.getAnswerPK(createdBy, sessionId, questionId);
  const row = Database.fetchEntity('Answer', id);
  // An older row was read from the server before it had this answer.
  const held = row && instant(row.answeredDate) >= instant(sent.answeredDate) ? row : undefined;
  const files = (fromJson(held?.attachments) ?? sent.files).filter(
    (each) => each.id || !refused.has(each.file.uri),
  );
  const elsewhere = filesFromElsewhere(told, files, createdBy);
  const marks = {
    Points: told.Points,
    MaxPoints: told.MaxPoints,
    commentedDate: told.CommentedDate ?? row?.commentedDate,
  };

  if (held && isNewer(held, files, sent)) {
    Database.updateEntity('Answer', {
      id,
      ...marks,
      attachments: toJson([...files, ...elsewhere]),
      submitted: true,
    });
  } else {
    const answer = {
      ...sent,
      ...marks,
      answer: told.Answer ?? sent.answer,
      answeredDate: told.AnsweredDate ?? sent.answeredDate,
      files: [...files, ...elsewhere],
      submitted: true,
      edited: false,
    };
    Database.updateEntity('Answer', Database.newAnswer(answer, createdBy));
  }

  const uploads = queueUploads(sent, files, createdBy);
  Database.deleteListEntity('BgTask', [{ id: job.id }]);
  const answer = Database.fetchEntity('Answer', id);
  return { answer, uploads, elsewhere };
}

/** Answers how many files are on their way, or that there are too many. */
function queueUploads(
  sent: AnswerSubmission,
  files: Attachment[],
  createdBy: string,
): number | 'tooMany' {
  const { sessionId, questionId } = sent;
  const fresh = sent.files.filter(({ id }) => !id);
  if (sessionId <= 0 || !fresh.length) return 0;
  if (fresh.length > MOST_FILES) return 'tooMany';
  const isWaiting = new Set(
    queued(JOB_TYPE_ANSWER_ATTACHMENT_UPLOAD, createdBy)
      .filter(({ data }) => data.sessionId === sessionId && data.questionId === questionId)
      .flatMap(({ data }) => data.files.map(({ uri }) => uri)),
  );
  // Sent by an earlier answer, or taken out since.
  const left = fresh.filter(({ file }) => files.some((each) => each.file.uri === file.uri));
  for (const each of left) {
    const { path, uri, type } = each.file;
    const isLast = each === sent.files.at(-1);
    if (isWaiting.has(uri)) continue;
    Database.insertEntity(
      'BgTask',
      Database.newUploadAnswerAttachmentJob(sent, path, uri, type, isLast, createdBy),
    );
  }
  return left.length;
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
/** By lesson, the session in which answers to it have just arrived. */
const answered = new Map<number, number>();
let asking: Task | undefined;

/**
 * The lesson's progress and the educators' comments are asked for when no more answers arrive: after a week without a
 * network there may be hundreds.
 */
function* refresh({ data: sent, createdBy }: AnswerJob, leId: number): Flow {
  const { sessionId, questionId } = sent;
  yield* put(ActionCreators.leUpdateAnswerCompletion(sessionId, questionId));
  const isChoice = sent.answer.includes('MCQId');
  if (sent.hideNotification === false && sessionId && leId && isChoice)
    yield* put(ActionCreators.sessionResultStatusAttempt(sessionId, leId));
  answered.set(leId, sessionId);
  if (asking) yield saga.cancel(asking);
  asking = (yield saga.spawn(askForProgress, createdBy)) as Task;
}

function* askForProgress(roleKey: string): Flow {
  yield* delay(ANSWERS_CEASE);
  const lessons = [...answered];
  answered.clear();
  if (!(yield* isCurrent(roleKey))) return;
  for (const [LeId, SessionId] of lessons) {
    yield* put(ActionCreators.leListCompletionAttempt('Library', [{ LeId, SessionId }]));
    yield* put(ActionCreators.leListLeCommentsAttempt(SessionId, LeId));
  }
}

const CANNOT_UPLOAD = 'Unable to upload file, will try again later.';

export function* handleAnswerAttachmentUploadJob(
  leApi: LeApi,
  { id, data, createdBy }: JobOf<typeof JOB_TYPE_ANSWER_ATTACHMENT_UPLOAD>,
  sender: Sender,
): Flow<JobEnd> {
  const { sessionId, questionId, isLast } = data;
  const [file] = data.files;
  const mediaType = mediaCode(file?.type ?? '');
  if (!file || !mediaType) return 'done';
  const fields = { sessionId, questionId, mediaType };
  const url = leApi.answerAttachmentUploadUrl;
  const reply = yield* call(uploadFile, url, file.path, fields, sender);
  const wait = unanswered(reply);
  if (wait) return wait;
  if (!reply.ok || !isStoredFile(reply.data)) return failAndNotify(problemOf(reply), CANNOT_UPLOAD);

  const { Id, ImagePath } = reply.data;
  const path = AppConfig.assetUrl + ImagePath;
  const attachments = Database.inTransaction(() => {
    Database.deleteListEntity('BgTask', [{ id }]);
    const row = storedAnswer(createdBy, sessionId, questionId);
    const before = fromJson(row?.attachments) ?? [];
    const others = before.filter((each) => each.file.uri !== file.uri);
    // The learner has taken it out meanwhile.
    if (!row || others.length === before.length) return undefined;
    const after = [...others, { id: Id, file: { type: file.type, uri: ImagePath, path } }];
    Database.updateEntity('Answer', { id: row.id, attachments: toJson(after) });
    queueMediaDownload(path, createdBy);
    return after;
  });
  if (attachments && (yield* isCurrent(createdBy)))
    yield* put(ActionCreators.leAnswerSetAttachment(sessionId, questionId, attachments));
  if (isLast) ToastHelper.showInfo('Sync completed');
  return 'done';
}

const isStoredFile = (data: unknown): data is { Id: number; ImagePath: string } =>
  typeof data === 'object' && data !== null && 'Id' in data && 'ImagePath' in data;

export function* handleAnswerRemoveAttachmentJob(
  leApi: LeApi,
  { data, createdBy }: JobOf<typeof JOB_TYPE_ANSWER_REMOVE_ATTACHMENT>,
  { token, roleKey }: Sender,
): Flow<JobEnd> {
  const { id, sId, qId, answeredDate, noToast } = data;
  const reply = yield* call(leApi.removeAnswerAttachment, token, id, roleKey, answeredDate);
  const wait = unanswered(reply);
  if (wait) return wait;
  if (reply.ok) {
    if (yield* isCurrent(createdBy))
      yield* put(ActionCreators.leAnswerRemoveAttachmentSuccess(sId, qId, id, noToast));
  } else failAndNotify(problemOf(reply), 'Unable to delete attachments, please try again later');
  return 'done';
}
