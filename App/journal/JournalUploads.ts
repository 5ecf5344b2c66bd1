import { formatISO } from 'date-fns/formatISO';
import { downloadFile, getOfflineFilePathFromUrl } from '../platform/Utils';
import type { LeApi } from '../services/LeApi';
import type { ApiReply } from '../services/request';
import { ActionCreators } from '../shell/store/ActionCreators';
import { call, type Flow, put } from '../shell/store/flows';
import { Database } from '../storage/Database';
import { JOB_TYPE_ATTACHMENT_UPLOAD, type JobOf } from '../storage/JobTypes';
import {
  failAndNotify,
  isCurrent,
  type JobEnd,
  problemOf,
  type Sender,
  unanswered,
} from '../storage/jobs/handling';
import { queuedJobs } from '../storage/jobs/queuedJobs';
import { mediaCode, tooLargeFiles, uploadFile } from '../storage/jobs/uploads';
import { fromJson, toJson } from '../storage/json';
import type { JournalAttachment } from '../storage/records';
import type { AttachmentFile } from '../storage/submissions';
import { ToastHelper } from '../widgets/ToastHelper';
import { storedEntry } from './journalStore';

type UploadJob = JobOf<typeof JOB_TYPE_ATTACHMENT_UPLOAD>;

const toFile = ({ type = '', uri = '', path = uri, size }: JournalAttachment): AttachmentFile => ({
  type,
  uri,
  path,
  size,
});

/** New files that the service would refuse, by their `uri`. */
export const tooLargeOf = (files: JournalAttachment[]) =>
  tooLargeFiles(files.map((file) => ({ id: Number(file.id) || null, file: toFile(file) })));

type Owner = Parameters<typeof Database.newUploadJob>[0];

export function queueUploads(owner: Owner, files: JournalAttachment[], createdBy: string) {
  const waiting = new Set(
    queuedJobs(JOB_TYPE_ATTACHMENT_UPLOAD, createdBy).flatMap(({ data }) =>
      data.files.map(({ uri }) => uri),
    ),
  );
  for (const file of files) {
    const { path, uri, type } = toFile(file);
    if (waiting.has(uri)) continue;
    const isLast = file === files.at(-1);
    Database.insertEntity(
      'BgTask',
      Database.newUploadJob(owner, path, uri, type, isLast, createdBy),
    );
  }
  return files.length;
}

const NO_ENTRY = 'Unable to upload file, Please try again later.';

export function* handleAttachmentUploadJob(
  leApi: LeApi,
  { id: jobId, data, createdBy }: UploadJob,
  sender: Sender,
): Flow<JobEnd> {
  const { id: journalId, extId, phaseId, sessionId, isLast } = data;
  const [file] = data.files;
  const mediaType = mediaCode(file?.type ?? '');
  if (!file || !mediaType) return 'done';
  // Reflections have no record on the device.
  if (!phaseId) {
    const row = storedEntry(extId);
    if (!row) {
      ToastHelper.showError('Error', NO_ENTRY);
      return 'done';
    }
    if (fromJson(row.attachments)?.some(({ uri, id }) => uri === file.uri && id)) return 'done';
  }

  const fields = {
    journalId: journalId ?? 0,
    extId: extId ?? '',
    mediaType,
    ...(phaseId ? { phaseId } : {}),
    ...(sessionId ? { sessionId } : {}),
  };
  const path = yield* call(localCopy, file.path);
  const reply: ApiReply = yield* call(uploadFile, leApi.attachmentUploadUrl, path, fields, sender);
  const wait = unanswered(reply);
  if (wait) return wait;
  const id = Number(reply.data);
  if (!reply.ok || !(id > 0)) return failAndNotify(problemOf(reply));

  const changed = Database.inTransaction(() => {
    Database.deleteListEntity('BgTask', [{ id: jobId }]);
    return phaseId ? undefined : noteUploaded(extId, file.uri, id, createdBy);
  });
  if (changed && (yield* isCurrent(createdBy)))
    yield* put(ActionCreators.journalSetAttachments(changed));
  if (isLast) ToastHelper.showInfo('Sync completed');
  return 'done';
}

/** A file that an answer had on the server already goes from here, too. */
async function localCopy(path: string) {
  const found = await getOfflineFilePathFromUrl(path);
  return found.startsWith('http') ? downloadFile(found) : found;
}

function noteUploaded(extId: string | null | undefined, uri: string, id: number, owner: string) {
  const row = storedEntry(extId);
  const files = fromJson(row?.attachments) ?? [];
  if (!row || !files.some((file) => file.uri === uri)) {
    // Taken out of the entry while it was on its way.
    const removal = { id, answeredDate: formatISO(new Date()) };
    Database.insertEntity('BgTask', Database.newRemoveJouRefAttachmentJob(removal, owner));
    return undefined;
  }
  const attachments = toJson(files.map((file) => (file.uri === uri ? { ...file, id } : file)));
  Database.updateEntity('OfflineJournal', { extId: row.extId, attachments });
  return { extId: row.extId, attachments };
}
