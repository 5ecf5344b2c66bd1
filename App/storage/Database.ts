import { closeDatabase, database, databaseOpening, openDatabase } from './connection';
import * as JobTypes from './JobTypes';
import type { FindOptions, Where } from './ObjectStore';
import * as builders from './recordBuilders';
import type { KeyOf, NewRecord, RecordUpdate, StoredRecords, TableName } from './StoredRecords';

type RecordOf<Type extends TableName> = StoredRecords[Type];

/**
 * Throws if the owner is '': the row would belong to no role, and a job would be sent for whichever role is current.
 * Only download jobs may have no owner.
 */
function checkOwner({ createdBy, CreatedBy = createdBy, type = 0 }: OwnerFields) {
  if (CreatedBy === '' && !JobTypes.isDownloadJobType(type))
    throw new Error(JobTypes.NO_OWNER_MESSAGE);
}
type OwnerFields = { createdBy?: string; CreatedBy?: string; type?: number };

/** Throws if a row with this key exists, or if a required field is missing. */
function insertEntity<Type extends TableName>(type: Type, record: NewRecord<Type>) {
  checkOwner(record);
  database().store.insert(type, record);
}

/** Changes only the given fields. If the row doesn't exist, creates it, or throws if a required field is missing. */
function updateEntity<Type extends TableName>(type: Type, record: RecordUpdate<Type>) {
  checkOwner(record);
  database().store.upsert(type, record);
}

/** Throws if there is no row with this key. */
function deleteEntity<Type extends TableName>(type: Type, key: KeyOf<Type>) {
  if (!database().store.remove(type, key)) throw new Error(`${type} ${key} is not there`);
}

/** Deletes the given rows. Ignores rows that no longer exist. */
function deleteListEntity<Type extends TableName>(type: Type, rows: readonly RecordUpdate<Type>[]) {
  const { engine, store } = database();
  engine.transaction(() => {
    for (const row of rows) store.remove(type, store.keyOf(type, row));
  });
}

function deleteAllEntity(type: TableName) {
  database().store.clear(type);
}

/** Example: `fetchEntities('Answer', { createdBy: roleKey, submitted: false }, { sort: 'createdAt' })`. */
function fetchEntities<
  Type extends TableName,
  Omitted extends keyof RecordOf<Type> & string = never,
>(
  type: Type,
  where?: Where<RecordOf<Type>>,
  options?: FindOptions<keyof RecordOf<Type> & string, Omitted>,
): Omit<RecordOf<Type>, Omitted>[] {
  // The cast is safe, because the compiler checks in versions.ts that the schema matches `StoredRecords`.
  return database().store.find(type, where, options) as Omit<RecordOf<Type>, Omitted>[];
}

function fetchEntity<Type extends TableName>(
  type: Type,
  key: KeyOf<Type>,
): RecordOf<Type> | undefined {
  return database().store.get(type, key) as RecordOf<Type> | undefined;
}

/**
 * Stores all writes of `work`, or none if `work` throws. Much faster than separate writes, because each of those waits
 * for the disk.
 */
const inTransaction = <Result>(work: () => Result): Result => database().engine.transaction(work);

/**
 * Reads and writes the records in the device's database. Writes are synchronous: the next read already sees the change.
 * A write that fails throws an error and changes nothing.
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
  /**
   * Resolves when all changes are on the disk. In browsers, writes return earlier. If the last one could not be stored,
   * for example because the disk is full, it is undone, and the promise rejects.
   */
  waitUntilFlushed: () => database().engine.waitUntilFlushed(),
  ...builders,
  ...JobTypes,
};
