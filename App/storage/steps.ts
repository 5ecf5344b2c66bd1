import { copyAssets, DefaultLe, TUTORIAL_ID } from './DefaultLe';
import { fromJson } from './json';
import type { StoredRecord } from './ObjectStore';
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

const refreshTutorial: Step = (rows) => {
  const first = rows('OfflineLE', 'id', 'leId').find(({ leId }) => leId === TUTORIAL_ID);
  if (!first) return {};
  copyAssets();
  const fresh = {
    id: `default-${TUTORIAL_ID}`,
    leId: TUTORIAL_ID,
    data: JSON.stringify(DefaultLe[TUTORIAL_ID]),
    createdAt: Date.now(),
    createdBy: 'default',
  };
  return { OfflineLE: ({ id }) => (id === first.id ? fresh : {}) };
};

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
      if (leId === TUTORIAL_ID) return { id: leId, isDefaultLE: true, isDownloaded: true };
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
  6: () => ({
    OfflineLE: ({ id }) =>
      id === TUTORIAL_ID
        ? {
            data: JSON.stringify(DefaultLe[TUTORIAL_ID]),
            createdAt: Date.now(),
            createdBy: 'default',
          }
        : {},
  }),
  7: () => ({ LeDownloadList: keyByOwner, OfflineLE: keyByOwner }),
  8: refreshTutorial,
  9: refreshTutorial,
  10: oneRowPerLesson,
  12: () => ({
    UserGroupLE: ({ createdBy, leId, data }) => {
      const le = fromJson<{ SessionId?: number }>(String(data));
      return { id: `${createdBy}-${leId}-${le?.SessionId}` };
    },
  }),
  13: () => ({ OfflineJournal: () => ({ LitstOfEquations: '[]' }) }),
  15: () => ({ Answer: () => ({ attachmentsEducator: '[]' }) }),
  // Whole points become reals: the marks that educators have given stay.
  16: () => ({ Answer: ({ Points = 0, MaxPoints = 0 }) => ({ Points, MaxPoints }) }),
};
