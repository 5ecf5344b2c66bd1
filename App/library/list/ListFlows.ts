import { encode } from '../../services/address';
import { handleError } from '../../services/handleError';
import type { LeApi } from '../../services/LeApi';
import type { ApiReply } from '../../services/request';
import { ActionCreators, type AppAction } from '../../shell/store/ActionCreators';
import { asker } from '../../shell/store/asker';
import { EventLog } from '../../shell/store/EventLog';
import {
  call,
  delay,
  type Flow,
  fork,
  handleLatest,
  handleOneAtATime,
  put,
  select,
  whileUserStays,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Accessors } from '../../storage/Accessors';
import { Database } from '../../storage/Database';
import { KeyValue } from '../../storage/KeyValue';
import { keptLessons, leIdOf, offlineEntries, sessionOf } from '../../storage/offlineLessons';
import type { Le } from '../../storage/records';
import { showAlert } from '../../widgets/showAlert';
import { notePlaces } from '../folders/folderRows';
import { listKey } from '../state/entries';
import type { LeListType } from '../state/LeLists';
import type { LeFilter } from '../UiLeSlice';

const PAGE_SIZE = 100;
const TRIES = 3;
const PAUSE_MS = 2000;
const NO_CONNECTION = [
  'No Internet connection',
  'Please connect to a WiFi or switch on your mobile data to update the list of learning experiences in your library.',
] as const;

/** What the library and a folder do differently. */
type List = {
  type: LeListType;
  ask: (token: string, roleKey: string) => Promise<ApiReply<Le[]>>;
  refused: string;
  failure: (errorMessage: string) => AppAction;
  success: (list: Le[], atBottom?: boolean) => AppAction;
  /** What the device can show of it. */
  offline: (roleKey: string) => Le[];
  /** The folder that holds all of them; nothing when they may lie anywhere. */
  folderId?: number;
};

/** Asks again when nothing comes back; a refusal with a reason is an answer. */
function* askPatiently(ask: List['ask']): Flow<ApiReply<Le[]>> {
  for (let tries = 1; ; tries++) {
    const { token, roleKey } = yield* asker();
    const reply = yield* call(ask, token, roleKey);
    if (reply.data) return reply;
    if (tries === TRIES) throw new Error('API request failed');
    yield* delay(PAUSE_MS);
  }
}

function unique(list: Le[]) {
  const seen = new Set<string>();
  return list.filter((le) => !seen.has(listKey(le)) && seen.add(listKey(le)));
}

/** Marks what the role can also read offline, and notes the sessions in which it holds a lesson of the device. */
function withDeviceMarks(page: Le[], username: string, roleKey: string): Le[] {
  const copies = keptLessons();
  const kept = new Set(copies.filter((copy) => copy.isDownloaded).map(leIdOf));
  const coming = new Set(copies.filter((copy) => copy.isCurrentlyDownloading).map(leIdOf));
  const rows = Database.fetchEntities('UserGroupLE', { createdBy: roleKey }, { omit: ['data'] });
  const sessions = new Map(rows.map((row) => [row.id, row]));
  const held = new Set<number>();
  Database.inTransaction(() => {
    for (const le of page) {
      const id = Accessors.LE.getId(le);
      if (!kept.has(id) && !coming.has(id)) continue;
      const row = Database.newUserGroupLE(id, username, roleKey, sessionOf(le), false);
      const before = sessions.get(row.id);
      if (!before && kept.has(id)) Database.updateEntity('UserGroupLE', row);
      // What the role has removed must not come back by being listed.
      if (before ? !before.isLeDeleted : kept.has(id)) held.add(id);
    }
  });
  return page.map((le) => {
    const id = Accessors.LE.getId(le);
    const isCurrentlyDownloading = held.has(id) && coming.has(id);
    return { ...le, isOffline: held.has(id) && kept.has(id), isCurrentlyDownloading };
  });
}

function* load(offset: number, list: List): Flow {
  const isOnline = yield* select(StoreSelectors.getAppIsOnline);
  if (yield* select(StoreSelectors.getAuthGuestStatus)) return yield* put(list.success([]));
  // A further page that does not come must not take away the ones before it.
  const failure = offset === 0 ? list.failure : () => list.success([], true);
  let page: Le[] | undefined;
  if (isOnline) {
    try {
      const reply = yield* askPatiently(list.ask);
      if (reply.ok) page = reply.data ?? [];
      else yield* handleError(list.refused, failure);
    } catch (error) {
      yield* handleError(error, failure);
    }
    if (!page && offset > 0) return;
  }
  const { roleKey, username } = yield* asker();
  if (!page) {
    if (!roleKey) void showAlert(...NO_CONNECTION);
    return yield* put(list.success(roleKey ? list.offline(roleKey) : [], true));
  }
  const entries = unique(withDeviceMarks(page, username, roleKey));
  const isLast = page.length < PAGE_SIZE;
  yield* put(list.success(entries, isLast || (offset === 0 ? false : undefined)));
  yield* put(ActionCreators.leListCompletionAttempt(list.type, entries, list.folderId));
  if (list.folderId !== undefined) notePlaces(page, list.folderId, roleKey);
}

function* loadOrTell(offset: number, list: List): Flow {
  try {
    yield* load(offset, list);
  } catch (error) {
    EventLog.logError(error);
    yield* handleError(list.refused, list.failure);
  }
}

/** The search words as one segment of an address; nothing when there are none. */
const wordsOf = (name: LeFilter['name']) => encode(Array.isArray(name) ? name.join(' ') : '');

/** What the library is filtered by, as the service names it. */
const queryOf = ({ country, city, subject, schoolLevel, syllabus }: LeFilter) =>
  [
    ['CountryCode', country && country.CountryCode],
    ['CityId', city && city.CityExtId],
    ['SubjectId', subject && subject.Id],
    ['SchoolLevId', schoolLevel && schoolLevel.Id],
    ['SyllabusId', syllabus && syllabus.Id],
  ]
    .flatMap(([name, value]) => (value ? `${name}=${encode(value)}` : []))
    .join('&');

export const watchList = (leApi: LeApi) =>
  function* (): Flow {
    /** The list was asked for with words or choices. */
    let isFiltered = false;
    yield* fork(() =>
      handleOneAtATime('UI_LE_LIBRARY_CLEAR_FILTER', function* () {
        // Whoever clears the filter may be on another page: the library must not go on showing what it found.
        if (isFiltered) yield* put(ActionCreators.leListAttempt(0));
      }),
    );
    yield* handleLatest(
      'LE_LIST_ATTEMPT',
      whileUserStays(function* ({ offset }) {
        const filter = yield* select(StoreSelectors.getUiLeLibraryFilters);
        const viewAll = yield* select(StoreSelectors.getUiLeViewAllLes);
        const page = `${offset}/${PAGE_SIZE}`;
        const words = wordsOf(filter.name);
        const query = queryOf(filter);
        isFiltered = words !== '' || query !== '';
        // Without any wish the library shows what lies in no folder.
        const onlyLoose = !viewAll && !isFiltered;
        let path = `/learningexps/library/${page}/${words}`;
        if (query) path = `/learningexps/library/${page}${words && `/${words}`}?${query}`;
        if (onlyLoose) path = `/GetLEsNotConnectedToCategory/${page}/`;
        yield* loadOrTell(offset, {
          type: 'Library',
          ask: (token, roleKey) => leApi.list(path, token, roleKey),
          refused: 'Unable to fetch learning experiences',
          failure: ActionCreators.leListFailure,
          success: (list, atBottom) => ActionCreators.leListSuccess(list, offset, atBottom),
          offline: offlineEntries,
          folderId: onlyLoose ? 0 : undefined,
        });
      }),
    );
  };

export const watchLEFolderCompletion = (leApi: LeApi) => () =>
  handleLatest(
    'LE_FOLDER_ATTEMPT',
    whileUserStays(function* ({ folderId, offset }) {
      const words = wordsOf(yield* select(StoreSelectors.getUiLeLibraryFilter));
      yield* loadOrTell(offset, {
        type: 'Folder',
        ask: (token, roleKey) =>
          leApi.listFolder(token, roleKey, folderId, offset, PAGE_SIZE, words),
        refused: 'Unable to fetch folder le',
        failure: ActionCreators.leFolderFailure,
        success: (list, atBottom) =>
          ActionCreators.leFolderSuccess(folderId, list, offset, atBottom),
        offline(roleKey) {
          const placed = { CreatedBy: roleKey, ParentId: folderId, FileType: 'LE' } as const;
          const here = new Set(Database.fetchEntities('Folders', placed).map((row) => row.Id));
          return offlineEntries(roleKey).filter(({ Id, SessionId }) =>
            here.has(Database.getFolderLePk({ LeId: Id, SessionId }, roleKey)),
          );
        },
        folderId,
      });
    }),
  );

/** In the device's own notes; the player's buttons change it. */
const FONT_SIZE = { key: 'leFontSize', usual: '14' };

/** The library is what everybody sees first, so the reader's text size is back before a lesson is open. */
export const watchFontSize = () =>
  handleOneAtATime('LE_LIST_ATTEMPT', function* () {
    const stored = yield* call(() => KeyValue.getItem(FONT_SIZE.key));
    if (stored === null) return yield* call(() => KeyValue.setItem(FONT_SIZE.key, FONT_SIZE.usual));
    const size = Number.parseInt(stored, 10);
    const shown = yield* select(StoreSelectors.getUiLeFontSize);
    if (size > 0 && size !== shown) yield* put(ActionCreators.uiLeSetFontSize(size));
  });
