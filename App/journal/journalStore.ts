// Reads and writes journal entries in the device's database, and merges the server's list into them.
import { Database } from '../storage/Database';
import {
  JOB_TYPE_ATTACHMENT_UPLOAD,
  JOB_TYPE_JOUREF_REMOVE_ATTACHMENT,
  JOB_TYPE_JOURNAL_DELETE,
  JOB_TYPE_JOURNAL_INSERT,
  JOB_TYPE_JOURNAL_UPDATE,
  readJob,
} from '../storage/JobTypes';
import { toLocalFile } from '../storage/jobs/uploads';
import { fromJson, toJson } from '../storage/json';
import type { JournalAttachment, ServerAttachment, ServerJournal } from '../storage/records';
import type { OfflineJournal } from '../storage/StoredRecords';
import { readLessonDate } from '../storage/serverDate';

/** Jobs with the same topic are sent one after the other. */
export const topicOf = ({ extId }: { extId?: string | null }) => `journal ${extId}`;

export const storedJournals = (roleKey: string) =>
  Database.fetchEntities('OfflineJournal', { createdBy: roleKey });

export const storedEntry = (extId: string | null | undefined) =>
  extId ? Database.fetchEntity('OfflineJournal', extId) : undefined;

/**
 * Returns the changes that are still queued: the `extId` of each changed or deleted entry, and the ids of removed
 * files.
 */
function waitingWork(createdBy: string) {
  const entries = new Set<string>();
  const removedFiles = new Set<number>();
  for (const task of Database.fetchEntities('BgTask', { createdBy })) {
    const job = readJob(task);
    if (job?.type === JOB_TYPE_JOUREF_REMOVE_ATTACHMENT) removedFiles.add(job.data.id);
    else if (
      job?.type === JOB_TYPE_JOURNAL_INSERT ||
      job?.type === JOB_TYPE_JOURNAL_UPDATE ||
      job?.type === JOB_TYPE_JOURNAL_DELETE ||
      job?.type === JOB_TYPE_ATTACHMENT_UPLOAD
    ) {
      if (job.data.extId) entries.add(job.data.extId);
    }
  }
  return { entries, removedFiles };
}

/**
 * Files in the system's cache may be deleted at any time. Entries with such files are replaced by the server's version.
 */
const IN_CACHE = /.(?:cache|Caches)/s;

function isOutdated(row: OfflineJournal, journal: ServerJournal) {
  const told = readLessonDate(journal.AnsweredDate);
  const known = readLessonDate(row.answeredDate);
  return (!!told && !!known && told > known) || IN_CACHE.test(row.attachments);
}

function toJournalAttachment(file: ServerAttachment): JournalAttachment {
  const { type, uri: path, path: uri } = toLocalFile(file);
  return { id: file.Id, type, path, uri };
}

/** Files without a server id. The server refused them or doesn't have them yet, so they exist only on this device. */
const filesOnlyHere = (row: OfflineJournal | undefined) =>
  (fromJson(row?.attachments) ?? []).filter(({ id }) => !id);

export const filesOf = (journal: ServerJournal) =>
  [
    journal.ImageAttachments,
    journal.AudioAttachments,
    journal.VideoAttachments,
    journal.DocumentAttachments,
  ].flatMap((files) => files ?? []);

/**
 * Adds, updates and deletes saved entries to match the server's list. Skips those with queued changes, and those that were
 * changed on this device after `since` was read. Returns the URLs of the new files.
 */
export function mergeJournals(told: ServerJournal[], since: OfflineJournal[], roleKey: string) {
  return Database.inTransaction(() => {
    const waiting = waitingWork(roleKey);
    const rows = storedJournals(roleKey);
    const find = (list: OfflineJournal[], { Id, ExtId }: ServerJournal) =>
      list.find((row) => row.journalId === Id || row.extId === ExtId);

    const gone = since.filter(
      (row) =>
        row.journalId > 0 &&
        !waiting.entries.has(row.extId) &&
        filesOnlyHere(row).length === 0 &&
        rows.some(({ extId }) => extId === row.extId) &&
        !told.some(({ Id }) => Id === row.journalId),
    );
    if (gone.length) Database.deleteListEntity('OfflineJournal', gone);

    return told.flatMap((journal) => {
      const row = find(rows, journal);
      const wasDeleted = !row && find(since, journal);
      if (wasDeleted || waiting.entries.has(row?.extId ?? journal.ExtId)) return [];
      if (row && !isOutdated(row, journal)) return [];
      const onServer = filesOf(journal).filter(({ Id }) => !waiting.removedFiles.has(Id));
      const files = [...onServer.map(toJournalAttachment), ...filesOnlyHere(row)];
      const entry = Database.newOfflineJournal(journal, files, roleKey);
      Database.updateEntity('OfflineJournal', entry);
      if (row && row.extId !== entry.extId) Database.deleteListEntity('OfflineJournal', [row]);
      return files.flatMap(({ id, uri }) => (id && uri ? uri : []));
    });
  });
}

/** Returns the changed entry, or undefined if no entry has this file. */
export function forgetAttachment(id: number, roleKey: string) {
  for (const { extId, attachments } of storedJournals(roleKey)) {
    const files = fromJson(attachments) ?? [];
    const left = files.filter((file) => file.id !== id);
    if (left.length === files.length) continue;
    const changed = { extId, attachments: toJson(left) };
    Database.updateEntity('OfflineJournal', changed);
    return changed;
  }
  return undefined;
}
