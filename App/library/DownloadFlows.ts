import * as saga from 'redux-saga/effects';
import { handleError } from '../services/handleError';
import type { LeApi } from '../services/LeApi';
import { ActionCreators } from '../shell/ActionCreators';
import {
  call,
  type Flow,
  handleInTurn,
  handleLatest,
  handleOneAtATime,
  put,
  select,
} from '../shell/flows';
import { StoreSelectors } from '../shell/StoreSelectors';
import { Accessors } from '../storage/Accessors';
import { Database } from '../storage/Database';
import { fromJson, toJson } from '../storage/json';
import {
  getUserGroupLE,
  keptLessons,
  leIdOf,
  offlineEntry,
  sessionOf,
} from '../storage/offlineLessons';
import type { Le } from '../storage/records';
import { ToastHelper } from '../widgets/ToastHelper';
import { type Asker, asker } from './asker';
import { updateLocalLesFolder } from './folderRows';
import {
  completeCopy,
  deleteOfflineMedia,
  dropDownload,
  hasJobs,
  letGo,
  missingMedia,
  newCopyId,
} from './lessonCopies';

const {
  leDeleteHubEndedLESuccess,
  leDownloadFailure,
  leDownloadSuccess,
  leSetDownloadFlag,
  leSetDownloadSize,
  leSetIsDownloaded,
  leSetIsDownloading,
} = ActionCreators;

// ---- Adding

type Wish = { id: number; sessionId: number; folderId?: number };

/** Everything that the user sees of the lesson, in whatever list. */
function* entriesOf(leId: number): Flow<Le[]> {
  const library = yield* select(StoreSelectors.getLeListAll);
  const folders = yield* select((state) => Object.values(state.le.folderExperiences));
  return [library, ...folders].flat().filter((le) => Accessors.LE.getId(le) === leId);
}

function queue({ id, sessionId, folderId = 0 }: Wish, entries: Le[], who: Asker) {
  const { username, roleKey } = who;
  Database.inTransaction(() => {
    if (folderId > 0) updateLocalLesFolder([{ id, sessionId }], roleKey, folderId);
    const sessions = entries.length ? entries.map(sessionOf) : [{ SessionId: sessionId }];
    for (const session of sessions)
      Database.updateEntity(
        'UserGroupLE',
        Database.newUserGroupLE(id, username, roleKey, session, false),
      );
    const copyId = newCopyId(id);
    const isRunning =
      Database.fetchEntity('OfflineLE', copyId)?.isCurrentlyDownloading && hasJobs(id, roleKey);
    if (!isRunning)
      Database.updateEntity('OfflineLE', {
        ...Database.newOfflineLE({ LeId: id, SessionId: sessionId }),
        id: copyId,
      });
  });
}

export const watchAddDownloads = () =>
  handleInTurn('LE_ADD_TO_DOWNLOADS', function* ({ toDownload }) {
    const all: (Wish & { availableOffline?: boolean })[] = [toDownload].flat();
    const wishes = all.filter((le) => !le.availableOffline);
    const who = yield* asker();
    for (const wish of wishes) {
      try {
        queue(wish, yield* entriesOf(wish.id), who);
        yield* put(leSetIsDownloading(wish.id, true));
      } catch (error) {
        yield* handleError(error, leDownloadFailure);
      }
    }
    if (wishes.length < all.length)
      ToastHelper.showInfo(
        'Info',
        'Some downloads will be skipped because they are already downloaded.',
      );
    yield* put(ActionCreators.leStartDownloads());
  });

// ---- Fetching

/** What the role has asked for and nobody has begun to fetch. */
function queuedCopies(roleKey: string) {
  const held = new Set(getUserGroupLE(roleKey).map((row) => row.leId));
  const queued = { isDownloaded: false, isCurrentlyDownloading: false };
  return Database.fetchEntities('OfflineLE', queued).filter((copy) => held.has(leIdOf(copy)));
}

/** How far the user has come in the lesson, when the service tells it. */
function* withCompletion(leApi: LeApi, le: Le, { token, roleKey, userId }: Asker): Flow<Le> {
  const id = Accessors.LE.getId(le);
  const session = le.SessionId ?? 0;
  const reply = yield* call(leApi.getLeCompletionByUserId, token, roleKey, userId, id, session);
  return reply.ok && Number(reply.data) > 0 ? { ...le, Completion: Number(reply.data) } : le;
}

/** Stores the lesson and puts its files in the queue, all or nothing. */
function keepLesson(copyId: number, le: Le, urls: string[], { username, roleKey }: Asker) {
  const leId = Math.abs(copyId);
  Database.inTransaction(() => {
    const flags = {
      isDownloaded: false,
      downloadSize: urls.length,
      isCurrentlyDownloading: true,
    };
    Database.updateEntity('OfflineLE', { ...Database.newOfflineLE(le, flags), id: copyId });
    for (const row of Database.fetchEntities('UserGroupLE', { createdBy: roleKey, leId })) {
      // The lesson was in no list when it was asked for: it tells its name itself.
      const session = { ...sessionOf(le), ...fromJson(row.data) };
      Database.updateEntity('UserGroupLE', { id: row.id, username, data: toJson(session) });
    }
    urls.forEach((url, index) => {
      const isLast = index === urls.length - 1;
      const file = { id: leId, progress: index + 1, url, isLast };
      Database.insertEntity('BgTask', Database.newLeMediaDownloadJob(file, roleKey));
    });
  });
}

/** Answers whether the next one may be tried. */
function* fetchLesson(leApi: LeApi, copy: { id: number; data: string }): Flow<boolean> {
  const leId = leIdOf(copy);
  const who = yield* asker();
  const { token, roleKey } = who;
  const sessionId = fromJson<Le>(copy.data)?.SessionId ?? 0;
  const reply = yield* call(leApi.get, leId, sessionId, token, roleKey);
  const isWanted = () => Database.fetchEntity('OfflineLE', copy.id) !== undefined;
  if (!isWanted()) return true;
  if (!reply.ok && reply.status === undefined) {
    // Nobody has said no: it stays in the queue.
    yield* put(leSetIsDownloading(leId, false));
    yield* handleError(reply.problem, leDownloadFailure);
    return false;
  }
  if (!reply.ok || !reply.data) {
    dropDownload(leId, roleKey);
    yield* put(leSetIsDownloading(leId, false));
    yield* handleError('Unable to download learning experience', leDownloadFailure);
    return true;
  }
  const le = yield* withCompletion(leApi, reply.data, who);
  const urls = yield* call(missingMedia, le);
  if (!isWanted()) return true;
  keepLesson(copy.id, le, urls, who);
  yield* put(leSetDownloadSize(leId, urls.length));
  yield* put(urls.length ? ActionCreators.appProcessBgJobs() : leDownloadSuccess(leId));
  return true;
}

export const watchDownload = (leApi: LeApi) => () =>
  handleOneAtATime('LE_START_DOWNLOAD_JOB', function* () {
    while (true) {
      // Asked anew each time: what is added meanwhile comes along, and another user's wishes do not.
      const queued = queuedCopies((yield* asker()).roleKey);
      const [next] = queued;
      if (!next) return;
      if (!(yield* select(StoreSelectors.getAppIsOnline))) {
        for (const copy of queued) yield* put(leSetIsDownloading(leIdOf(copy), false));
        return yield* handleError('App is currently offline', leDownloadFailure);
      }
      yield* put(leSetIsDownloading(leIdOf(next), true));
      if (!(yield* fetchLesson(leApi, next))) return;
    }
  });

/** Downloads that were asked for without a network begin when there is one. */
export const watchConnection = () =>
  handleOneAtATime('APP_SET_ONLINE', function* ({ isOnline }) {
    const { roleKey } = yield* asker();
    if (isOnline && queuedCopies(roleKey).length) yield* put(ActionCreators.leStartDownloads());
  });

export const watchDownloadSuccess = () =>
  handleInTurn('LE_DOWNLOAD_SUCCESS', function* ({ id }) {
    const { isThere, replaced } = completeCopy(id);
    // It was stopped while its last file came in.
    if (!isThere) return;
    ToastHelper.showSuccess('Success', 'Learning experience downloaded.');
    yield* put(leSetIsDownloading(id, false));
    yield* put(leSetIsDownloaded(id, true));
    yield* call(deleteOfflineMedia, replaced);
  });

// ---- Stopping and removing

const RUN_END_MS = 5000;
const isRunEnd = (action: { type: string; bgActivity?: boolean }) =>
  action.type === 'APP_SET_BG_ACTIVITY' && action.bgActivity === false;

export const watchStopDownload = () =>
  handleInTurn('LE_STOP_DOWNLOAD', function* ({ id }) {
    yield* put(leSetDownloadFlag(false));
    try {
      const dropped = dropDownload(id, (yield* asker()).roleKey);
      yield* put(leSetIsDownloading(id, false));
      yield* call(deleteOfflineMedia, dropped);
    } finally {
      // The job queue hears of nothing new before the run that was stopped has ended.
      if (yield* select(StoreSelectors.getAppBgActivity))
        yield saga.race([saga.take(isRunEnd), saga.delay(RUN_END_MS)]);
      yield* put(leSetDownloadFlag(true));
      yield* put(ActionCreators.appProcessBgJobs());
    }
  });

function* remove(leId: number): Flow {
  const { username } = yield* asker();
  const gone = letGo(leId, (row) => row.username === username);
  yield* put(leSetIsDownloading(leId, false));
  yield* put(leSetIsDownloaded(leId, false));
  yield* call(deleteOfflineMedia, gone);
}

export const watchDelete = () =>
  handleInTurn('LE_DELETE_ATTEMPT', function* ({ id }) {
    try {
      yield* remove(id);
      ToastHelper.showSuccess('Success', 'Learning experience removed.');
    } catch (error) {
      yield* handleError(error, ActionCreators.leDeleteFailure);
    }
  });

export const watchDeleteNoMsg = () =>
  handleInTurn('LE_DELETE_ATTEMPT_NO_MSG', ({ id }) => remove(id));

/** Takes away what the role holds from sessions that are over. */
export const watchDeleteHubEndedLE = () =>
  handleOneAtATime('LE_DELETE_HUB_ENDED_LE_ATTEMPT', function* ({ leListData }) {
    if (yield* select(StoreSelectors.getAuthGuestStatus)) return;
    if (!(yield* select(StoreSelectors.getAppIsOnline))) return;
    const { roleKey } = yield* asker();
    const offered = new Set(
      leListData.map((le) => Database.getUserGroupLEPk(roleKey, le.LeId ?? 0, le.SessionId ?? 0)),
    );
    try {
      for (const { id, leId } of getUserGroupLE(roleKey)) {
        if (offered.has(id) || Database.fetchEntity('OfflineLE', leId)?.isDefaultLE) continue;
        yield* call(
          deleteOfflineMedia,
          letGo(leId, (row) => row.id === id),
        );
      }
      yield* put(leDeleteHubEndedLESuccess());
    } catch (error) {
      yield* handleError(error, ActionCreators.leDeleteHubEndedLEFailure);
    }
  });

// ---- The downloads page

export const watchListDownloads = () =>
  handleLatest('LE_GET_DOWNLOAD_LIST', function* () {
    const rows = getUserGroupLE((yield* asker()).roleKey);
    const held = new Map(rows.map((row) => [row.leId, row]));
    const copies = keptLessons();
    const renewed = new Set(copies.filter(({ id }) => id < 0).map(leIdOf));
    const downloads = copies.flatMap((copy) => {
      const row = held.get(leIdOf(copy));
      if (!row || copy.isDefaultLE || renewed.has(copy.id)) return [];
      const { createdAt, isDownloaded, downloadSize } = copy;
      const name = offlineEntry(row).Name ?? '';
      return { id: leIdOf(copy), name, createdAt, isDownloaded, downloadSize };
    });
    yield* put(ActionCreators.loadDownloadsSuccess(downloads));
  });
