import { isOptional, kindOf, quoted, type Schema } from './schema';
import type { Engine, Value } from './types';

type FieldValue = Value | boolean | undefined;
export type StoredRecord = Record<string, FieldValue>;

/** Both tests ignore case, also in other alphabets than the Latin one. */
type TextTest = { sameText: string } | { containsText: string };
type Test<Value> = { not: Value } | (Value extends string ? TextTest : never);

/**
 * Selects the rows in which every given field has the given value or passes the given test. With `any`, at least one of
 * its conditions must hold, too. A field with `undefined` selects the rows without a value, not all rows.
 */
export type Where<Fields> = { [Name in keyof Fields]?: Fields[Name] | Test<Fields[Name]> } & {
  any?: Where<Fields>[];
};

export type FindOptions<Name, Omitted extends Name = Name> = {
  sort?: Name;
  descending?: boolean;
  /** Fields that are not read. Use it to leave out long texts when reading many rows. */
  omit?: readonly Omitted[];
  limit?: number;
};

type Condition = Record<string, unknown> & { any?: Condition[] };

const toValue = (value: FieldValue): Value =>
  typeof value === 'boolean' ? Number(value) : (value ?? null);

const foldCase = (text: string) => text.normalize('NFC').toLowerCase();

const isTest = (expected: unknown): expected is Record<string, unknown> =>
  typeof expected === 'object' && expected !== null;

/**
 * SQL ignores case for ASCII letters only. So text tests are not part of it: `matches` applies them to the rows found.
 */
const isTextTest = (expected: unknown) => isTest(expected) && !('not' in expected);

const hasTextTest = ({ any = [], ...fields }: Condition): boolean =>
  Object.values(fields).some(isTextTest) || any.some(hasTextTest);

const fieldNamesOf = ({ any = [], ...fields }: Condition): string[] => [
  ...Object.keys(fields),
  ...any.flatMap(fieldNamesOf),
];

function matches(row: StoredRecord, { any, ...fields }: Condition): boolean {
  const passes = ([name, expected]: [string, unknown]) => {
    const actual = row[name];
    if (!isTest(expected)) return actual === (expected ?? null);
    if ('not' in expected) return actual !== (expected.not ?? null);
    if (typeof actual !== 'string') return false;
    if ('sameText' in expected) return foldCase(actual) === foldCase(String(expected.sameText));
    return foldCase(actual).includes(foldCase(String(expected.containsText)));
  };
  return (
    Object.entries(fields).every(passes) &&
    (!any || any.some((alternative) => matches(row, alternative)))
  );
}

/** Reads and writes records in one table per type of the schema. */
export function objectStore(engine: Engine, schema: Schema) {
  function schemaOf(type: string) {
    const typeSchema = schema[type];
    if (!typeSchema) throw new Error(`The database holds no type ${type}`);
    return typeSchema;
  }

  function conditionSql(type: string, condition: Condition, values: Value[]): string {
    const { any, ...fields } = condition;
    const { fields: knownFields } = schemaOf(type);
    const parts = Object.entries(fields).map(([name, expected]) => {
      if (!knownFields[name]) throw new Error(`${type} has no field ${name}`);
      if (isTextTest(expected)) return '1';
      const isNegated = isTest(expected);
      values.push(toValue((isNegated ? expected.not : expected) as FieldValue));
      return `${quoted(name)} ${isNegated ? 'IS NOT' : 'IS'} ?`;
    });
    if (any) {
      const alternatives = any.map((alternative) => conditionSql(type, alternative, values));
      parts.push(alternatives.length ? `(${alternatives.join(' OR ')})` : '0');
    }
    return parts.length ? `(${parts.join(' AND ')})` : '1';
  }

  /** Ignores fields of the record that the schema doesn't have. */
  function columnsOf(type: string, record: StoredRecord) {
    const names = Object.keys(schemaOf(type).fields).filter((name) => record[name] !== undefined);
    return { names, values: names.map((name) => toValue(record[name])) };
  }

  function insertSql(type: string, names: string[]) {
    const columns = names.map(quoted).join(', ');
    return `INSERT INTO ${quoted(type)} (${columns}) VALUES (${names.map(() => '?').join(', ')})`;
  }

  /** Throws if a row with this key exists. */
  function insert(type: string, record: StoredRecord) {
    const { names, values } = columnsOf(type, record);
    engine.run(insertSql(type, names), values);
  }

  /** Changes only the given fields. Creates the row if there is none; this throws if a required field is missing. */
  function upsert(type: string, record: StoredRecord) {
    const { key, fields, defaults = {} } = schemaOf(type);
    const { names, values } = columnsOf(type, record);
    const missing = Object.entries(fields)
      .filter(([name, field]) => !names.includes(name) && !isOptional(field) && !(name in defaults))
      .map(([name]) => name);
    if (missing.length === 0) {
      const changes = names.filter((name) => name !== key).map(quoted);
      const set = changes.map((name) => `${name} = excluded.${name}`).join(', ');
      const sql = `${insertSql(type, names)} ON CONFLICT (${quoted(key)}) DO UPDATE SET ${set}`;
      engine.run(sql, values);
      return;
    }
    const set = names.map((name) => `${quoted(name)} = ?`).join(', ');
    const sql = `UPDATE ${quoted(type)} SET ${set} WHERE ${quoted(key)} = ?`;
    if (engine.run(sql, [...values, toValue(record[key])]) === 0)
      throw new Error(
        `${type} ${record[key]} is not there, and a new one needs ${missing.join(', ')}`,
      );
  }

  function find(type: string, condition: Condition = {}, options: FindOptions<string> = {}) {
    const { fields } = schemaOf(type);
    const { sort, descending, omit = [], limit } = options;
    const needsMatching = hasTextTest(condition);
    const testedFields = needsMatching ? fieldNamesOf(condition) : [];
    const columns = Object.keys(fields).filter(
      (name) => !omit.includes(name) || testedFields.includes(name),
    );
    const values: Value[] = [];
    const direction = descending ? ' DESC' : '';
    const order = sort ? `${quoted(sort)}${direction}, ` : '';
    const sql =
      `SELECT ${columns.map(quoted).join(', ')} FROM ${quoted(type)}` +
      ` WHERE ${conditionSql(type, condition, values)}` +
      // Rows with the same sort value are sorted by insertion.
      ` ORDER BY ${order}rowid${direction}` +
      (limit !== undefined && !needsMatching ? ` LIMIT ${Number(limit)}` : '');
    const booleanFields = columns.filter((name) => kindOf(fields[name] ?? 'text') === 'bool');
    const rows: StoredRecord[] = engine.all(sql, values);
    for (const row of rows) for (const name of booleanFields) row[name] = row[name] === 1;
    if (!needsMatching) return rows;
    const found = rows.filter((row) => matches(row, condition)).slice(0, limit);
    for (const row of found) for (const name of omit) delete row[name];
    return found;
  }

  return {
    keyOf: (type: string, record: StoredRecord) => record[schemaOf(type).key],
    insert,
    upsert,
    find,
    get: (type: string, key: FieldValue): StoredRecord | undefined =>
      find(type, { [schemaOf(type).key]: key })[0],
    /** Returns false if there was no row with this key. */
    remove: (type: string, key: FieldValue): boolean => {
      const sql = `DELETE FROM ${quoted(type)} WHERE ${quoted(schemaOf(type).key)} = ?`;
      return engine.run(sql, [toValue(key)]) > 0;
    },
    clear(type: string) {
      schemaOf(type);
      engine.run(`DELETE FROM ${quoted(type)}`);
    },
  };
}

export type ObjectStore = ReturnType<typeof objectStore>;
