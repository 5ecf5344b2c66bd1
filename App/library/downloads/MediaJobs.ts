import * as saga from 'redux-saga/effects';
import { NO_ROOM } from '../../platform/files/Utils';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { delay, type Flow, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import {
  JOB_TYPE_LE_MEDIA_DOWNLOAD,
  JOB_TYPE_MEDIA_DOWNLOAD,
  type JobOf,
} from '../../storage/JobTypes';
import { type JobHandlers, type Result, withNews } from '../../storage/jobs/handling';
import { bringFile } from '../../storage/jobs/mediaFiles';
import { filesDone } from './lessonCopies';

/** A single file that some record shows. */
function* handleMediaDownloadJob(job: JobOf<typeof JOB_TYPE_MEDIA_DOWNLOAD>): Flow<Result> {
  return (yield* bringFile(job.data)) === 'done' ? 'done' : 'later';
}

const isStop = (action: { type: string; downloadFlag?: boolean }) =>
  action.type === 'LE_SET_DOWNLOAD_FLAG' && action.downloadFlag === false;

/** The app hears of a lost connection a moment after the download has broken off. */
const NOTICE_MS = 1000;
/** Each further file would only be fetched in vain. */
const BEFORE_NEXT_TRY = 30_000;
let fullSince = 0;

/** One file of a lesson that the user keeps on the device. The lesson is there when none is left. */
export function* runLeDownload(job: JobOf<typeof JOB_TYPE_LE_MEDIA_DOWNLOAD>): Flow<Result> {
  const { id, url } = job.data;
  if (Date.now() < fullSince + BEFORE_NEXT_TRY) return 'later';
  const { file } = (yield saga.race({
    file: saga.call(bringFile, url),
    stopped: saga.take(isStop),
  })) as { file?: 'done' | 'later' | 'full' };
  if (!file) return 'later';
  if (file === 'later') {
    yield* delay(NOTICE_MS);
    if (yield* select(StoreSelectors.getAppIsOnline)) return 'later';
    return withNews(
      'error',
      'Failed!',
      'Download interrupted, please check your connection',
      'later',
    );
  }
  if (file === 'full') {
    fullSince = Date.now();
    const isKnown = yield* select(StoreSelectors.getLeIsDiskFull);
    yield* put(ActionCreators.leDownloadFailure(NO_ROOM));
    // Told once: the list of downloads goes on saying it.
    return isKnown ? 'later' : withNews('error', 'Failed!', NO_ROOM, 'later');
  }
  fullSince = 0;
  const { done, isWhole } = filesDone(id, job);
  yield* put(ActionCreators.leUpdateDownloadProgress(id, done));
  if (isWhole) yield* put(ActionCreators.leDownloadSuccess(id));
  return 'done';
}

export const mediaJobs: JobHandlers = {
  [JOB_TYPE_MEDIA_DOWNLOAD]: { handle: handleMediaDownloadJob },
  [JOB_TYPE_LE_MEDIA_DOWNLOAD]: {
    handle: runLeDownload,
    place: () => ({ name: 'a download' }),
  },
};
