import { fromJson } from './json';
import type { StoredRecord } from './ObjectStore';
import { TUTORIAL } from './tutorial/tutorial';
import type { Row } from './types';

/** What differs in the new row; nothing removes the row. */
type Change = (row: Row) => StoredRecord | undefined;

/** What a version does to the rows that it finds. Fields that it does not set keep their value, or start empty. */
type Step = (rows: (type: string, ...fields: string[]) => Row[]) => {
  [type: string]: Change | undefined;
};

const remove = () => undefined;

/** Names the row by its owner and its lesson, which alone was its name before. */
const keyByOwner = ({ id, createdBy }: Row) => ({ id: `${createdBy}-${id}`, leId: id });

/** Rows that repeat a lesson get ids from here downwards until the start removes them. */
const FIRST_DUPLICATE_ID = 99999999;

const oneRowPerLesson: Step = (rows) => {
  const flags = ['isDownloaded', 'downloadSize', 'isCurrentlyDownloading'];
  const downloads = rows('LeDownloadList', 'leId', ...flags);
  const seen = new Set<unknown>();
  let duplicateId = FIRST_DUPLICATE_ID;
  return {
    OfflineLE({ leId = null }) {
      if (seen.has(leId)) return { id: duplicateId--, isDuplicateRecord: true };
      seen.add(leId);
      // Its text and media are installed afresh right after an update.
      if (leId === TUTORIAL.id) return { id: leId, isDefaultLE: true, isDownloaded: true };
      const download = downloads.find((row) => row.leId === leId);
      return {
        id: leId,
        isDownloaded: download?.isDownloaded ?? false,
        downloadSize: download?.downloadSize ?? 0,
        isCurrentlyDownloading: download?.isCurrentlyDownloading ?? false,
      };
    },
    LeDownloadList: remove,
  };
};

/** By the version that they lead to. Never edited again, like the lists in `versions.ts`. */
export const steps: Record<number, Step> = {
  1: () => ({ Answer: () => ({ submitted: true }) }),
  2: () => ({ OfflineLE: remove }),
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
  // Whole points become reals: the marks that educators have given stay.
  16: () => ({ Answer: ({ Points = 0, MaxPoints = 0 }) => ({ Points, MaxPoints }) }),
};
