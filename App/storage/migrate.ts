import { createObjectStore, type StoredRecord } from './ObjectStore';
import {
  createIndexes,
  createTable,
  createTables,
  isOptional,
  kindOf,
  quoteName,
  type Schema,
  type TypeSchema,
} from './schema';
import { steps } from './steps';
import type { Engine, Row } from './types';
import { CURRENT_VERSION, createKeyValueTable, setVersion, versions } from './versions';

const selectSql = (type: string, fields: string[]) =>
  `SELECT ${fields.map(quoteName).join(', ')} FROM ${quoteName(type)}`;

/** Converts a row to the new schema. Fields that are new, or whose type has changed, become empty. */
function convertRow(row: Row, oldSchema: TypeSchema, newSchema: TypeSchema): StoredRecord {
  const fields = Object.entries(newSchema.fields).map(([name, field]) => {
    const oldField = oldSchema.fields[name];
    if (oldField && kindOf(oldField) === kindOf(field)) return [name, row[name]];
    return [name, isOptional(field) ? null : kindOf(field) === 'text' ? '' : 0];
  });
  return Object.fromEntries(fields);
}

/**
 * Replaces a table by one with the new schema. Copies the rows one by one, because all of them may not fit into memory:
 * a row may contain a whole lesson.
 */
function rebuildTable(
  engine: Engine,
  type: string,
  oldSchema: TypeSchema,
  newSchema: TypeSchema,
  change: (row: Row) => StoredRecord | undefined,
) {
  const newTable = `${type} new`;
  createTable(engine, newTable, newSchema);
  const store = createObjectStore(engine, { [newTable]: newSchema });
  const selectRow = `${selectSql(type, Object.keys(oldSchema.fields))} WHERE rowid = ?`;
  for (const { rowNumber = null } of engine.all(
    `SELECT rowid AS rowNumber FROM ${quoteName(type)} ORDER BY rowid`,
  ))
    for (const row of engine.all(selectRow, [rowNumber])) {
      const changes = change(row);
      // Uses `upsert`, because `insert` throws if two rows get the same new key, and then the database could never be
      // opened again.
      if (changes) store.upsert(newTable, { ...convertRow(row, oldSchema, newSchema), ...changes });
    }
  engine.run(`DROP TABLE ${quoteName(type)}`);
  engine.run(`ALTER TABLE ${quoteName(newTable)} RENAME TO ${quoteName(type)}`);
  createIndexes(engine, type, newSchema);
}

function migrateOneVersion(engine: Engine, version: number, oldSchema: Schema, newSchema: Schema) {
  const readRows = (type: string, ...fields: string[]) =>
    engine.all(`${selectSql(type, fields)} ORDER BY rowid`);
  const changes = steps[version]?.(readRows) ?? {};
  for (const [type, schema] of Object.entries(newSchema)) {
    const old = oldSchema[type];
    const change = changes[type];
    if (!old) createTables(engine, { [type]: schema });
    else if (change || old !== schema)
      rebuildTable(engine, type, old, schema, change ?? (() => ({})));
  }
  for (const type of Object.keys(oldSchema))
    if (!newSchema[type]) engine.run(`DROP TABLE ${quoteName(type)}`);
}

/**
 * Upgrades the database from `storedVersion` to the current version. Each version has its own transaction: if an
 * upgrade fails, the database stays at the last version that succeeded. Waits until each version is on the disk, because
 * the next one must not be stored without it.
 */
export async function migrate(engine: Engine, storedVersion: number) {
  for (let version = storedVersion + 1; version <= CURRENT_VERSION; version++) {
    engine.transaction(() => {
      createKeyValueTable(engine);
      migrateOneVersion(engine, version, versions[version - 1] ?? {}, versions[version] ?? {});
      setVersion(engine, version);
    });
    await engine.waitUntilFlushed();
  }
}
