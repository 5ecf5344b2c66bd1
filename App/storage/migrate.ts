import { objectStore, type StoredRecord } from './ObjectStore';
import {
  createIndexes,
  createTable,
  createTables,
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

/** Converts a row to the new schema. A field that is new, or has another type now, becomes empty. */
function convertRow(row: Row, before: TypeSchema, after: TypeSchema): StoredRecord {
  const fields = Object.entries(after.fields).map(([name, field]) => {
    const old = before.fields[name];
    if (old && kindOf(old) === kindOf(field)) return [name, row[name]];
    return [name, isOptional(field) ? null : kindOf(field) === 'text' ? '' : 0];
  });
  return Object.fromEntries(fields);
}

/**
 * Copies the rows to a new table one by one: a row may contain a whole lesson, so all of them may not fit into memory.
 */
function rebuild(
  engine: Engine,
  type: string,
  before: TypeSchema,
  after: TypeSchema,
  change: (row: Row) => StoredRecord | undefined,
) {
  const newTable = `${type} new`;
  createTable(engine, newTable, after);
  const store = objectStore(engine, { [newTable]: after });
  const selectRow = `${select(type, Object.keys(before.fields))} WHERE rowid = ?`;
  for (const { rowNumber = null } of engine.all(
    `SELECT rowid AS rowNumber FROM ${quoted(type)} ORDER BY rowid`,
  ))
    for (const row of engine.all(selectRow, [rowNumber])) {
      const changes = change(row);
      // Not `insert`: if two rows got the same new key, it would throw, and the database could never be opened again.
      if (changes) store.upsert(newTable, { ...convertRow(row, before, after), ...changes });
    }
  engine.run(`DROP TABLE ${quoted(type)}`);
  engine.run(`ALTER TABLE ${quoted(newTable)} RENAME TO ${quoted(type)}`);
  createIndexes(engine, type, after);
}

function migrateOneVersion(engine: Engine, version: number, before: Schema, after: Schema) {
  const rows = (type: string, ...fields: string[]) =>
    engine.all(`${select(type, fields)} ORDER BY rowid`);
  const changes = steps[version]?.(rows) ?? {};
  for (const [type, schema] of Object.entries(after)) {
    const old = before[type];
    const change = changes[type];
    if (!old) createTables(engine, { [type]: schema });
    else if (change || old !== schema) rebuild(engine, type, old, schema, change ?? (() => ({})));
  }
  for (const type of Object.keys(before))
    if (!after[type]) engine.run(`DROP TABLE ${quoted(type)}`);
}

/**
 * Upgrades the database from the version `storedVersion` to the current one. Each version has its own transaction: if
 * one fails, the database stays at the version before.
 */
export function migrate(engine: Engine, storedVersion: number) {
  for (let version = storedVersion + 1; version <= CURRENT_VERSION; version++)
    engine.transaction(() => {
      migrateOneVersion(engine, version, versions[version - 1] ?? {}, versions[version] ?? {});
      setVersion(engine, version);
    });
}
