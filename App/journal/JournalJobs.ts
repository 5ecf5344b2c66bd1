import type { LeApi } from '../services/LeApi';
import { ActionCreators } from '../shell/store/ActionCreators';
import { call, type Flow, put } from '../shell/store/flows';
import { Database } from '../storage/Database';
import {
  JOB_TYPE_ATTACHMENT_UPLOAD,
  JOB_TYPE_JOUREF_REMOVE_ATTACHMENT,
  JOB_TYPE_JOURNAL_DELETE,
  JOB_TYPE_JOURNAL_INSERT,
  JOB_TYPE_JOURNAL_UPDATE,
  JOB_TYPE_REFLECTION_UPSERT,
  type JobOf,
} from '../storage/JobTypes';
import {
  failAndNotify,
  isCurrent,
  type JobEnd,
  type JobHandlers,
  problemOf,
  type Sender,
  unanswered,
} from '../storage/jobs/handling';
import { fromJson, toJson } from '../storage/json';
import { ToastHelper } from '../widgets/ToastHelper';
import { handleAttachmentUploadJob, queueUploads, tooLargeOf } from './JournalUploads';
import { storedEntry } from './journalStore';

type EntryJob = JobOf<typeof JOB_TYPE_JOURNAL_INSERT | typeof JOB_TYPE_JOURNAL_UPDATE>;

const topicOf = ({ extId }: { extId?: string | null }) => `journal ${extId}`;
const inTurn = (data: { extId?: string | null }) => ({ topic: topicOf(data) });

export const journalJobs = (leApi: LeApi): JobHandlers => ({
  [JOB_TYPE_JOURNAL_INSERT]: {
    handle: (job, sender) => handleEntryJob(leApi, job, sender),
    place: inTurn,
  },
  [JOB_TYPE_JOURNAL_UPDATE]: {
    handle: (job, sender) => handleEntryJob(leApi, job, sender),
    place: inTurn,
  },
  [JOB_TYPE_JOURNAL_DELETE]: {
    handle: (job, sender) => handleJournalDeleteJob(leApi, job, sender),
    place: inTurn,
  },
  [JOB_TYPE_ATTACHMENT_UPLOAD]: {
    handle: (job, sender) => handleAttachmentUploadJob(leApi, job, sender),
    place: (data) => ({ waitsFor: [topicOf(data)] }),
  },
  [JOB_TYPE_JOUREF_REMOVE_ATTACHMENT]: {
    handle: (job, sender) => handleJouRefRemoveAttachmentJob(leApi, job, sender),
  },
  [JOB_TYPE_REFLECTION_UPSERT]: {
    handle: (job, sender) => handleReflectionUpsertJob(leApi, job, sender),
  },
});

const GONE = 404;

/** An entry is new as long as the server has given it no number, however often it was changed here. */
function* sendEntry(leApi: LeApi, { data }: EntryJob, { token, roleKey }: Sender) {
  const { name, content, journalDate, answeredDate, LitstOfEquations = [] } = data;
  const extId = data.extId ?? '';
  const texts = [name, content, journalDate, answeredDate, roleKey, LitstOfEquations] as const;
  const journalId = data.journalId || storedEntry(extId)?.journalId;
  if (journalId) {
    const reply = yield* call(leApi.updateJournal, token, extId, journalId, ...texts);
    // Deleted on another device, but somebody went on writing here.
    if (reply.status !== GONE || !storedEntry(extId)) return { reply, journalId };
  }
  return { reply: yield* call(leApi.createJournal, token, extId, ...texts), journalId: 0 };
}

const NOT_CREATED = 'API - Unable to create Journal, will try again later.';
const NOT_UPDATED = 'Unable to update Journal, will try again later.';

function* handleEntryJob(leApi: LeApi, job: EntryJob, sender: Sender): Flow<JobEnd> {
  const { reply, journalId: known } = yield* sendEntry(leApi, job, sender);
  const wait = unanswered(reply);
  if (wait) return wait;
  const journalId = reply.ok && reply.data && (reply.data.Id || known);
  if (!journalId) return failAndNotify(problemOf(reply), known ? NOT_UPDATED : NOT_CREATED);

  const refused = yield* call(tooLargeOf, job.data.files);
  const { entry, uploads } = Database.inTransaction(() => keepReply(job, journalId, refused));
  if (entry && (yield* isCurrent(job.createdBy)))
    yield* put(ActionCreators.journalSetJournal(entry));
  if (refused.size) ToastHelper.showError(TOO_LARGE, known ? NOT_SYNCED : undefined);
  ToastHelper.showInfo(uploads ? 'Sync in progress' : 'Sync completed');
  return 'done';
}

const TOO_LARGE = 'File size exceeded maximum file size!';
const NOT_SYNCED = 'Attachments not synced.';

/** What was written since the entry was sent stays: it has a job of its own. */
function keepReply({ id, data, createdBy }: EntryJob, journalId: number, refused: Set<string>) {
  Database.deleteListEntity('BgTask', [{ id }]);
  const row = storedEntry(data.extId);
  if (!row) return { uploads: 0 };
  const { extId } = row;
  const files = (fromJson(row.attachments) ?? []).filter(
    (file) => file.id || !refused.has(file.uri ?? ''),
  );
  Database.updateEntity('OfflineJournal', { extId, journalId, attachments: toJson(files) });
  const fresh = data.files.filter(({ uri }) => files.some((file) => !file.id && file.uri === uri));
  const uploads = queueUploads({ id: journalId, extId }, fresh, createdBy);
  return { entry: storedEntry(extId), uploads };
}

function* handleJouRefRemoveAttachmentJob(
  leApi: LeApi,
  { data, createdBy }: JobOf<typeof JOB_TYPE_JOUREF_REMOVE_ATTACHMENT>,
  { token, roleKey }: Sender,
): Flow<JobEnd> {
  const { id, answeredDate } = data;
  const reply = yield* call(leApi.removeJournalAttachment, token, id, roleKey, answeredDate);
  const wait = unanswered(reply);
  if (wait) return wait;
  if (reply.ok) {
    ToastHelper.showSuccess('Removed!', 'Attachment is removed from server.');
    if (yield* isCurrent(createdBy)) yield* put(ActionCreators.journalDeleteAttachmentSuccess(id));
  } else failAndNotify(problemOf(reply), 'Unable to delete attachment, please try again later');
  return 'done';
}

function* handleJournalDeleteJob(
  leApi: LeApi,
  { data: { id, extId }, createdBy }: JobOf<typeof JOB_TYPE_JOURNAL_DELETE>,
  { token, roleKey }: Sender,
): Flow<JobEnd> {
  const reply = yield* call(leApi.deleteJournal, token, id, extId, roleKey);
  const wait = unanswered(reply);
  if (wait) return wait;
  if (reply.ok) {
    ToastHelper.showSuccess('Removed!', 'Journal is deleted from server.');
    if (yield* isCurrent(createdBy)) yield* put(ActionCreators.journalDeleteSuccess(extId));
  } else failAndNotify(problemOf(reply), 'Unable to delete journal, please try again later');
  return 'done';
}

function* handleReflectionUpsertJob(
  leApi: LeApi,
  { id: jobId, data, createdBy }: JobOf<typeof JOB_TYPE_REFLECTION_UPSERT>,
  { token, roleKey }: Sender,
): Flow<JobEnd> {
  const { id, sessionId, phaseId, content, answeredDate, files } = data;
  const reply = yield* call(
    leApi.submitReflection,
    token,
    id,
    sessionId,
    phaseId,
    content,
    answeredDate,
    roleKey,
  );
  const wait = unanswered(reply);
  if (wait) return wait;
  const told = reply.ok && reply.data;
  if (!told) {
    return failAndNotify(problemOf(reply), 'Unable to create Reflection, will try again later.');
  }
  const refused = yield* call(tooLargeOf, files);
  if (refused.size) ToastHelper.showError(TOO_LARGE, NOT_SYNCED);
  const fresh = files.filter((file) => !file.id && !refused.has(file.uri ?? ''));
  Database.inTransaction(() => {
    Database.deleteListEntity('BgTask', [{ id: jobId }]);
    queueUploads({ id: told.Id, sessionId, phaseId }, fresh, createdBy);
  });
  ToastHelper.showInfo(fresh.length ? 'Sync in progress' : 'Sync completed');
  return 'done';
}
