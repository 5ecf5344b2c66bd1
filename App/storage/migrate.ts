import { objectStore, type StoredRecord } from './ObjectStore';
import {
  createIndexes,
  createTable,
  createTypes,
  isOptional,
  kindOf,
  quoted,
  type Schema,
  type TypeSchema,
} from './schema';
import { steps } from './steps';
import type { Engine, Row } from './types';
import { CURRENT_VERSION, setVersion, versions } from './versions';

const select = (type: string, fields: string[]) =>
  `SELECT ${fields.map(quoted).join(', ')} FROM ${quoted(type)}`;

/** The row under the new schema: a field that is new, or holds something else now, starts empty. */
function carried(row: Row, before: TypeSchema, after: TypeSchema): StoredRecord {
  const fields = Object.entries(after.fields).map(([name, field]) => {
    const old = before.fields[name];
    if (old && kindOf(old) === kindOf(field)) return [name, row[name]];
    return [name, isOptional(field) ? null : kindOf(field) === 'text' ? '' : 0];
  });
  return Object.fromEntries(fields);
}

/** Moves the rows into a new table, one at a time: a row may hold a whole lesson. */
function rebuild(
  engine: Engine,
  type: string,
  before: TypeSchema,
  after: TypeSchema,
  change: (row: Row) => StoredRecord | undefined,
) {
  const fresh = `${type} new`;
  createTable(engine, fresh, after);
  const store = objectStore(engine, { [fresh]: after });
  const one = `${select(type, Object.keys(before.fields))} WHERE rowid = ?`;
  for (const { at = null } of engine.all(`SELECT rowid AS at FROM ${quoted(type)} ORDER BY rowid`))
    for (const row of engine.all(one, [at])) {
      const changes = change(row);
      // Should two rows get one key, the later one holds: a file that does not open would cost everything.
      if (changes) store.upsert(fresh, { ...carried(row, before, after), ...changes });
    }
  engine.run(`DROP TABLE ${quoted(type)}`);
  engine.run(`ALTER TABLE ${quoted(fresh)} RENAME TO ${quoted(type)}`);
  createIndexes(engine, type, after);
}

function step(engine: Engine, version: number, before: Schema, after: Schema) {
  const rows = (type: string, ...fields: string[]) =>
    engine.all(`${select(type, fields)} ORDER BY rowid`);
  const changes = steps[version]?.(rows) ?? {};
  for (const [type, schema] of Object.entries(after)) {
    const old = before[type];
    const change = changes[type];
    if (!old) createTypes(engine, { [type]: schema });
    else if (change || old !== schema) rebuild(engine, type, old, schema, change ?? (() => ({})));
  }
  for (const type of Object.keys(before))
    if (!after[type]) engine.run(`DROP TABLE ${quoted(type)}`);
}

/**
 * Brings an older file up to date, one version after the other. Each is a commit of its own that finds what the one
 * before wrote; one that fails leaves the file as it was.
 */
export function migrate(engine: Engine, stored: number) {
  for (let version = stored + 1; version <= CURRENT_VERSION; version++)
    engine.transaction(() => {
      step(engine, version, versions[version - 1] ?? {}, versions[version] ?? {});
      setVersion(engine, version);
    });
}
