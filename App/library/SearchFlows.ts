import { ActionCreators } from '../shell/ActionCreators';
import { type Flow, handleLatest, put, select } from '../shell/flows';
import { StoreSelectors } from '../shell/StoreSelectors';
import { Accessors } from '../storage/Accessors';
import { Database } from '../storage/Database';
import type { FolderRow } from '../storage/StoredRecords';
import { asker } from './asker';
import { folderOf } from './folderRows';

/** Folders and lessons below the folder that have one of the words in their names, the deepest first. */
function searchSubfolders(words: string[], roleKey: string, ParentId: number): FolderRow[] {
  const found = words.flatMap((containsText) => [
    { Title: { containsText } },
    { SessionName: { containsText } },
    { SubjectName: { containsText } },
  ]);
  const rows = Database.fetchEntities('Folders', {
    CreatedBy: roleKey,
    ParentId,
    any: [{ FileType: 'Folder' }, { FileType: 'LE', any: found }],
  });
  return rows.flatMap((row) => {
    if (row.FileType === 'LE') return row;
    const title = row.Title?.toLowerCase() ?? '';
    const inside = searchSubfolders(words, roleKey, row.FolderId ?? -1);
    return words.some((word) => title.includes(word.toLowerCase())) ? [...inside, row] : inside;
  });
}

function* searchDevice(words: string[]): Flow {
  const folder = yield* select(StoreSelectors.getLeCurrentFolder);
  const { roleKey } = yield* asker();
  const rows = words.length ? searchSubfolders(words, roleKey, folder.Id ?? 0) : [];
  const listed = yield* select(StoreSelectors.getLeListAll);
  const les = rows.flatMap((row) =>
    listed.filter(
      (le) => Accessors.LE.getId(le) === row.LeId && (le.SessionId ?? null) === row.SessionId,
    ),
  );
  const folders = rows.filter((row) => row.FileType === 'Folder').map(folderOf);
  yield* put(ActionCreators.uiLeLibrarySetSearchBoxResults(folders, les));
}

/** The words are in the store already; with a network the lists are asked for again, and go by them. */
export const watchSearchFolders = () =>
  handleLatest('UI_LE_LIBRARY_SET_NAME_FILTER', function* ({ leType, name, folderId = 0 }) {
    if (!(yield* select(StoreSelectors.getAppIsOnline))) return yield* searchDevice(name || []);
    if (leType === 'Library') {
      yield* put(ActionCreators.leListReset());
      yield* put(ActionCreators.leListAttempt(0));
    } else {
      yield* put(ActionCreators.leFolderReset(folderId));
      yield* put(ActionCreators.leFolderAttempt(folderId, 0));
    }
  });
