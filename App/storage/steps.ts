import { fromJson } from './json';
import type { StoredRecord } from './ObjectStore';
import { TUTORIAL } from './tutorial/tutorial';
import type { Row } from './types';

/** Returns the changed fields of the row, or undefined to delete the row. */
type RowChange = (row: Row) => StoredRecord | undefined;

/**
 * Returns one function for each table whose rows must be converted to the new version. Fields that the function doesn't
 * return keep their value; new fields start empty.
 */
type MigrationStep = (readRows: (type: string, ...fields: string[]) => Row[]) => {
  [type: string]: RowChange | undefined;
};

const deleteRow = () => undefined;

/**
 * Adds the owner to the key, which was only the lesson's id before. So each user can have a row for the same lesson.
 */
const keyByOwner = ({ id, createdBy }: Row) => ({ id: `${createdBy}-${id}`, leId: id });

/**
 * An old database may have several rows for a lesson. All but the first get ids from this number downwards, and the app
 * deletes these duplicates when it starts.
 */
const FIRST_DUPLICATE_ID = 99999999;

const oneRowPerLesson: MigrationStep = (readRows) => {
  const flags = ['isDownloaded', 'downloadSize', 'isCurrentlyDownloading'];
  const downloads = readRows('LeDownloadList', 'leId', ...flags);
  const seen = new Set<unknown>();
  let duplicateId = FIRST_DUPLICATE_ID;
  return {
    OfflineLE({ leId = null }) {
      if (seen.has(leId)) return { id: duplicateId--, isDuplicateRecord: true };
      seen.add(leId);
      // The tutorial is not in `LeDownloadList`, but counts as downloaded: after this update, the app installs it again
      // with its media files.
      if (leId === TUTORIAL.id) return { id: leId, isDefaultLE: true, isDownloaded: true };
      const download = downloads.find((row) => row.leId === leId);
      return {
        id: leId,
        isDownloaded: download?.isDownloaded ?? false,
        downloadSize: download?.downloadSize ?? 0,
        isCurrentlyDownloading: download?.isCurrentlyDownloading ?? false,
      };
    },
    LeDownloadList: deleteRow,
  };
};

/**
 * The steps, by the version to which they upgrade the database. Never edit a published step: devices have databases of
 * all versions.
 */
export const steps: Record<number, MigrationStep> = {
  1: () => ({ Answer: () => ({ submitted: true }) }),
  2: () => ({ OfflineLE: deleteRow }),
  3: () => ({ Answer: () => ({ attachments: '[]' }) }),
  7: () => ({ LeDownloadList: keyByOwner, OfflineLE: keyByOwner }),
  10: oneRowPerLesson,
  12: () => ({
    UserGroupLE: ({ createdBy, leId, data }) => {
      const le = fromJson<{ SessionId?: number }>(String(data));
      return { id: `${createdBy}-${leId}-${le?.SessionId ?? 0}` };
    },
  }),
  13: () => ({ OfflineJournal: () => ({ LitstOfEquations: '[]' }) }),
  15: () => ({ Answer: () => ({ attachmentsEducator: '[]' }) }),
  // `Points` and `MaxPoints` change from int to real. Without this step they would become empty, and educators' marks
  // would be lost.
  16: () => ({ Answer: ({ Points = 0, MaxPoints = 0 }) => ({ Points, MaxPoints }) }),
};
