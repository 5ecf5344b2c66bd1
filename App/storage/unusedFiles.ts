import { deleteFile } from '../platform/files/Utils';
import { database, WAS_DAMAGED } from './connection';
import { KeyValue } from './KeyValue';
import { kindOf, quoted } from './schema';
import { currentSchema } from './versions';

/** Big, and only what the services have said: no file of the user's own is in there. */
const TOLD = new Set(['OfflineLE', 'UserGroupLE', 'Folders']);
const OWN_FOLDER = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/g;

/** All that drafts, rows, jobs and kept slices say of files. */
function textsWithFiles() {
  const { engine } = database();
  const places = Object.entries(currentSchema).flatMap(([table, { fields }]) =>
    TOLD.has(table)
      ? []
      : Object.entries(fields).flatMap(([name, field]) =>
          kindOf(field) === 'text' ? { table, name } : [],
        ),
  );
  return [...places, { table: 'KeyValue', name: 'value' }].flatMap(({ table, name }) =>
    engine
      .all(`SELECT ${quoted(name)} FROM ${quoted(table)} WHERE instr(${quoted(name)}, '/kept/')`)
      .map((row) => String(row[name])),
  );
}

/** Each file has a folder of its own, with a name that no other has: where that stands, the file is needed. */
export async function deleteUnused(files: string[]) {
  // Nobody knows what stood in the lost rows.
  if (await KeyValue.getItem(WAS_DAMAGED)) return;
  const needed = new Set(textsWithFiles().flatMap((text) => text.match(OWN_FOLDER) ?? []));
  const unused = files.filter((file) => !file.match(OWN_FOLDER)?.some((id) => needed.has(id)));
  await Promise.allSettled(unused.map(deleteFile));
}
