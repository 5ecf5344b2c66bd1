import * as saga from 'redux-saga/effects';
import {
  downloadFile,
  FORBIDDEN,
  getOfflineFilePathFromUrl,
  NO_ROOM,
} from '../../platform/files/Utils';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { call, delay, type Flow, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import {
  JOB_TYPE_LE_MEDIA_DOWNLOAD,
  JOB_TYPE_MEDIA_DOWNLOAD,
  type JobOf,
} from '../../storage/JobTypes';
import { type JobHandlers, type Result, told } from '../../storage/jobs/handling';

type JobEnd = 'done' | 'later';

const TRIES = 2;
/** The app hears of a lost connection a moment after the download has broken off. */
const NOTICE_MS = 1000;

/** One film may have two addresses, joined by "|": the second is for when the first fails. */
export const addressesOf = (url: string) => url.split('|').slice(0, 2);

/** Another lesson may have brought the file meanwhile. */
export async function isOnDevice(url: string) {
  const copies = await Promise.all(addressesOf(url).map(getOfflineFilePathFromUrl));
  return copies.some((copy) => !addressesOf(url).includes(copy));
}

async function fetchMedia(url: string, signal: AbortSignal) {
  // Their pages are no files.
  if (url.includes('youtube')) throw new Error(FORBIDDEN);
  if (await isOnDevice(url)) return;
  const [first = '', second] = addressesOf(url);
  try {
    await downloadFile(first, { signal });
  } catch (error) {
    if (!second || signal.aborted) throw error;
    await downloadFile(second, { signal });
  }
}

/** Files that cannot be had are given up, so that they block nothing; without a network, or room for them, they wait. */
function* fetchOrGiveUp(url: string): Flow<JobEnd | 'full'> {
  const stop = new AbortController();
  try {
    for (let tries = 1; ; tries++) {
      try {
        yield* call(fetchMedia, url, stop.signal);
        return 'done';
      } catch (error) {
        const reason = error instanceof Error ? error.message : '';
        if (reason === FORBIDDEN) return 'done';
        if (reason === NO_ROOM) return 'full';
        if (tries < TRIES) yield* delay(NOTICE_MS);
        if (!(yield* select(StoreSelectors.getAppIsOnline))) return 'later';
        if (tries === TRIES) return 'done';
      }
    }
  } finally {
    stop.abort();
  }
}

/** A single file that some record shows. */
export function* handleMediaDownloadJob(job: JobOf<typeof JOB_TYPE_MEDIA_DOWNLOAD>): Flow<JobEnd> {
  const end = yield* fetchOrGiveUp(job.data);
  return end === 'full' ? 'later' : end;
}

const isStop = (action: { type: string; downloadFlag?: boolean }) =>
  action.type === 'LE_SET_DOWNLOAD_FLAG' && action.downloadFlag === false;

/** Each further file would only be fetched in vain. */
const BEFORE_NEXT_TRY = 30_000;
let fullSince = 0;

/** One file of a lesson that the user keeps on the device. */
export function* runLeDownload(job: JobOf<typeof JOB_TYPE_LE_MEDIA_DOWNLOAD>): Flow<Result> {
  const { id, progress, url, isLast } = job.data;
  if (Date.now() < fullSince + BEFORE_NEXT_TRY) return 'later';
  const ended = (yield saga.race({
    file: saga.call(fetchOrGiveUp, url),
    stopped: saga.take(isStop),
  })) as { file?: JobEnd | 'full' };
  if (!ended.file) return 'later';
  if (ended.file === 'later') {
    return told('error', 'Failed!', 'Download interrupted, please check your connection', 'later');
  }
  if (ended.file === 'full') {
    fullSince = Date.now();
    const isKnown = yield* select(StoreSelectors.getLeIsDiskFull);
    yield* put(ActionCreators.leDownloadFailure(NO_ROOM));
    // Told once: the list of downloads goes on saying it.
    return isKnown ? 'later' : told('error', 'Failed!', NO_ROOM, 'later');
  }
  fullSince = 0;
  yield* put(ActionCreators.leUpdateDownloadProgress(id, progress));
  if (isLast) yield* put(ActionCreators.leDownloadSuccess(id));
  return 'done';
}

export const mediaJobs: JobHandlers = {
  [JOB_TYPE_MEDIA_DOWNLOAD]: { handle: handleMediaDownloadJob },
  [JOB_TYPE_LE_MEDIA_DOWNLOAD]: {
    handle: runLeDownload,
    place: () => ({ name: 'a download' }),
  },
};
