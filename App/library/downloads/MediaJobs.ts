import * as saga from 'redux-saga/effects';
import { DISK_FULL } from '../../platform/files/Utils';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { delay, type Flow, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import {
  JOB_TYPE_LE_MEDIA_DOWNLOAD,
  JOB_TYPE_MEDIA_DOWNLOAD,
  type JobOf,
} from '../../storage/JobTypes';
import { type JobHandlers, type JobResult, resultWithToast } from '../../storage/jobs/handling';
import { downloadMedia } from '../../storage/jobs/mediaFiles';
import { countFinishedFiles } from './lessonCopies';

/** Downloads a file that isn't part of a downloaded lesson, such as the cover of a plan. */
function* handleMediaDownloadJob(job: JobOf<typeof JOB_TYPE_MEDIA_DOWNLOAD>): Flow<JobResult> {
  return (yield* downloadMedia(job.data)) === 'done' ? 'done' : 'later';
}

const isStopAction = (action: { type: string; downloadFlag?: boolean }) =>
  action.type === 'LE_SET_DOWNLOAD_FLAG' && action.downloadFlag === false;

/**
 * After a failed download, wait this long before checking whether the app is offline. When the connection is lost, the
 * download fails first, and the app notices that it is offline only a moment later.
 */
const OFFLINE_DETECTION_MS = 1000;
/** After the disk was full, no file is downloaded for this long, because every download would fail. */
const DISK_FULL_PAUSE_MS = 30_000;
let diskFullSince = 0;

/** Downloads one file of a lesson. After the last file, the lesson counts as downloaded. */
export function* runLeDownload(job: JobOf<typeof JOB_TYPE_LE_MEDIA_DOWNLOAD>): Flow<JobResult> {
  const { id, url } = job.data;
  if (Date.now() < diskFullSince + DISK_FULL_PAUSE_MS) return 'later';
  const { result } = (yield saga.race({
    result: saga.call(downloadMedia, url),
    stopped: saga.take(isStopAction),
  })) as { result?: 'done' | 'later' | 'full' };
  if (!result) return 'later';
  if (result === 'later') {
    yield* delay(OFFLINE_DETECTION_MS);
    if (yield* select(StoreSelectors.getAppIsOnline)) return 'later';
    return resultWithToast(
      'error',
      'Failed!',
      'Download interrupted, please check your connection',
      'later',
    );
  }
  if (result === 'full') {
    diskFullSince = Date.now();
    const wasDiskFull = yield* select(StoreSelectors.getLeIsDiskFull);
    yield* put(ActionCreators.leDownloadFailure(DISK_FULL));
    // Show the toast only once, because the downloads page shows the error for as long as the disk is full.
    return wasDiskFull ? 'later' : resultWithToast('error', 'Failed!', DISK_FULL, 'later');
  }
  diskFullSince = 0;
  const { finishedCount, isComplete } = countFinishedFiles(id, job);
  yield* put(ActionCreators.leUpdateDownloadProgress(id, finishedCount));
  if (isComplete) yield* put(ActionCreators.leDownloadSuccess(id));
  return 'done';
}

export const mediaJobs: JobHandlers = {
  [JOB_TYPE_MEDIA_DOWNLOAD]: { handle: handleMediaDownloadJob },
  [JOB_TYPE_LE_MEDIA_DOWNLOAD]: {
    handle: runLeDownload,
    queueRules: () => ({ name: 'a download' }),
  },
};
