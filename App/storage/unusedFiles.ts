import { deleteFile } from '../platform/files/Utils';
import { database, WAS_DAMAGED_KEY } from './connection';
import { KeyValue } from './KeyValue';
import { kindOf, quoteName } from './schema';
import { currentSchema } from './versions';

/** Not searched, because these tables are large and only contain data from the server, and no files of the user. */
const SERVER_TABLES = new Set(['OfflineLE', 'UserGroupLE', 'Folders']);
const FOLDER_ID_PATTERN = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/g;

/** All stored texts that mention a file of the user: in records, jobs, drafts and saved Redux slices. */
function textsWithFiles() {
  const { engine } = database();
  const textColumns = Object.entries(currentSchema).flatMap(([table, { fields }]) =>
    SERVER_TABLES.has(table)
      ? []
      : Object.entries(fields).flatMap(([name, field]) =>
          kindOf(field) === 'text' ? { table, name } : [],
        ),
  );
  return [...textColumns, { table: 'KeyValue', name: 'value' }].flatMap(({ table, name }) =>
    engine
      .all(
        `SELECT ${quoteName(name)} FROM ${quoteName(table)} WHERE instr(${quoteName(name)}, '/kept/')`,
      )
      .map((row) => String(row[name])),
  );
}

/**
 * Deletes the files that no stored text mentions. Each is in a folder of its own, so only the folder's id is compared.
 */
export async function removeUnusedFiles(files: string[]) {
  // The lost rows may have mentioned any of the files.
  if (await KeyValue.getItem(WAS_DAMAGED_KEY)) return;
  const usedFolderIds = new Set(
    textsWithFiles().flatMap((text) => text.match(FOLDER_ID_PATTERN) ?? []),
  );
  const unused = files.filter(
    (file) => !file.match(FOLDER_ID_PATTERN)?.some((id) => usedFolderIds.has(id)),
  );
  await Promise.allSettled(unused.map(deleteFile));
}
