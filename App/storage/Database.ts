import { closeDatabase, database, databaseToCome, openDatabase } from './connection';
import * as JobTypes from './JobTypes';
import type { FindOptions, Where } from './ObjectStore';
import * as builders from './recordBuilders';
import type { Changes, KeyOf, NewRecord, StoredRecords, TypeName } from './StoredRecords';

type RecordOf<Type extends TypeName> = StoredRecords[Type];

/**
 * Whatever is written has an owner: nobody could tell later whose it is, and any role would show or send it. Only what is
 * to be fetched may be anybody's.
 */
function checkOwner({ createdBy, CreatedBy = createdBy, type = 0 }: Owned) {
  if (CreatedBy === '' && !JobTypes.isDownload(type)) throw new Error(JobTypes.NO_OWNER);
}
type Owned = { createdBy?: string; CreatedBy?: string; type?: number };

/** Creates a row. Fails when its key is taken, or when the record lacks a field that the type needs. */
function insertEntity<Type extends TypeName>(type: Type, record: NewRecord<Type>) {
  checkOwner(record);
  database().store.insert(type, record);
}

/** Changes only the fields that the record names. Creates the row when there is none, as `insertEntity` does. */
function updateEntity<Type extends TypeName>(type: Type, record: Changes<Type>) {
  checkOwner(record);
  database().store.upsert(type, record);
}

/** Fails when there is no such row. */
function deleteEntity<Type extends TypeName>(type: Type, key: KeyOf<Type>) {
  if (!database().store.remove(type, key)) throw new Error(`${type} ${key} is not there`);
}

/** Rows that are gone already are passed over. */
function deleteListEntity<Type extends TypeName>(type: Type, rows: readonly Changes<Type>[]) {
  const { engine, store } = database();
  engine.transaction(() => {
    for (const row of rows) store.remove(type, store.keyOf(type, row));
  });
}

function deleteAllEntity(type: TypeName) {
  database().store.clear(type);
}

/** `fetchEntities('Answer', { createdBy: roleKey, submitted: false }, { sort: 'createdAt' })` */
function fetchEntities<
  Type extends TypeName,
  Omitted extends keyof RecordOf<Type> & string = never,
>(
  type: Type,
  where?: Where<RecordOf<Type>>,
  options?: FindOptions<keyof RecordOf<Type> & string, Omitted>,
): Omit<RecordOf<Type>, Omitted>[] {
  // The compiler holds the schema against the record types, so a row is what its type says.
  return database().store.find(type, where, options) as Omit<RecordOf<Type>, Omitted>[];
}

function fetchEntity<Type extends TypeName>(
  type: Type,
  key: KeyOf<Type>,
): RecordOf<Type> | undefined {
  return database().store.get(type, key) as RecordOf<Type> | undefined;
}

/** All writes inside commit together or not at all: much faster than one by one. */
const inTransaction = <Result>(work: () => Result): Result => database().engine.transaction(work);
/** The same where nobody waits for the disk: it is there a moment later. */
const noteDown = <Result>(work: () => Result): Result => database().engine.transaction(work, false);

/**
 * The one way to what the device keeps. Operations are synchronous: when a write returns it has happened, and every
 * later read sees it; when it fails it throws, and nothing has changed.
 */
export const Database = {
  openDatabase,
  closeDatabase,
  databaseToCome,
  insertEntity,
  updateEntity,
  deleteEntity,
  deleteListEntity,
  deleteAllEntity,
  fetchEntities,
  fetchEntity,
  inTransaction,
  noteDown,
  /**
   * Only when this has resolved is on the disk what was noted down, and, in a browser that does not isolate the page, any
   * other write.
   */
  flushed: () => database().engine.flushed(),
  ...builders,
  ...JobTypes,
};
