import { closeDatabase, database, databaseOpening, openDatabase } from './connection';
import * as JobTypes from './JobTypes';
import type { FindOptions, Where } from './ObjectStore';
import * as builders from './recordBuilders';
import type { Changes, KeyOf, NewRecord, StoredRecords, TableName } from './StoredRecords';

type RecordOf<Type extends TableName> = StoredRecords[Type];

/** Throws if the owner is empty: every role would show or send the row as its own. Only download jobs need no owner. */
function checkOwner({ createdBy, CreatedBy = createdBy, type = 0 }: OwnerFields) {
  if (CreatedBy === '' && !JobTypes.isDownload(type)) throw new Error(JobTypes.NO_OWNER_MESSAGE);
}
type OwnerFields = { createdBy?: string; CreatedBy?: string; type?: number };

/** Throws if a row with this key exists, or if a required field is missing. */
function insertEntity<Type extends TableName>(type: Type, record: NewRecord<Type>) {
  checkOwner(record);
  database().store.insert(type, record);
}

/** Changes only the given fields. Creates the row if there is none; this throws if a required field is missing. */
function updateEntity<Type extends TableName>(type: Type, record: Changes<Type>) {
  checkOwner(record);
  database().store.upsert(type, record);
}

/** Throws if there is no row with this key. */
function deleteEntity<Type extends TableName>(type: Type, key: KeyOf<Type>) {
  if (!database().store.remove(type, key)) throw new Error(`${type} ${key} is not there`);
}

/** Ignores rows that no longer exist. */
function deleteListEntity<Type extends TableName>(type: Type, rows: readonly Changes<Type>[]) {
  const { engine, store } = database();
  engine.transaction(() => {
    for (const row of rows) store.remove(type, store.keyOf(type, row));
  });
}

function deleteAllEntity(type: TableName) {
  database().store.clear(type);
}

/** `fetchEntities('Answer', { createdBy: roleKey, submitted: false }, { sort: 'createdAt' })` */
function fetchEntities<
  Type extends TableName,
  Omitted extends keyof RecordOf<Type> & string = never,
>(
  type: Type,
  where?: Where<RecordOf<Type>>,
  options?: FindOptions<keyof RecordOf<Type> & string, Omitted>,
): Omit<RecordOf<Type>, Omitted>[] {
  // The cast is safe: versions.ts lets the compiler check that the schema matches `StoredRecords`.
  return database().store.find(type, where, options) as Omit<RecordOf<Type>, Omitted>[];
}

function fetchEntity<Type extends TableName>(
  type: Type,
  key: KeyOf<Type>,
): RecordOf<Type> | undefined {
  return database().store.get(type, key) as RecordOf<Type> | undefined;
}

/**
 * Stores all writes in `work`, or none if it throws. Also much faster than single writes, which each wait for the disk.
 */
const inTransaction = <Result>(work: () => Result): Result => database().engine.transaction(work);
/** The same, but in a browser it doesn't wait for the disk: changes are lost if the page is killed right afterwards. */
const inUnflushedTransaction = <Result>(work: () => Result): Result =>
  database().engine.transaction(work, false);

/**
 * Reads and writes the records in the device's database. Operations are synchronous: later reads see a write as soon as
 * it returns. A write that fails throws, and changes nothing.
 */
export const Database = {
  openDatabase,
  closeDatabase,
  databaseOpening,
  insertEntity,
  updateEntity,
  deleteEntity,
  deleteListEntity,
  deleteAllEntity,
  fetchEntities,
  fetchEntity,
  inTransaction,
  inUnflushedTransaction,
  /** Resolves when all changes are on the disk. Browsers may return from a write before that. */
  flushed: () => database().engine.flushed(),
  ...builders,
  ...JobTypes,
};
