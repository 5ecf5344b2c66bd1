import type { Engine, SqlValue } from './types';

/** The type of a field. With "?" it may also be null. */
export type Field = FieldKind | `${FieldKind}?`;
type FieldKind = 'text' | 'int' | 'real' | 'bool';

export type TypeSchema = {
  key: string;
  fields: Record<string, Field>;
  index?: readonly string[];
  /** Values for fields that a new record may omit. All other fields without "?" are required. */
  defaults?: Record<string, SqlValue>;
};
export type Schema = Record<string, TypeSchema>;

/**
 * Type of a schema that has exactly the fields of these record types. The compiler reports missing and superfluous
 * fields.
 */
export type SchemaOf<Records> = {
  [Type in keyof Records]: {
    key: keyof Records[Type] & string;
    fields: { [Name in keyof Records[Type]]-?: FieldOf<Records[Type][Name]> };
    index?: readonly (keyof Records[Type])[];
    defaults?: { [Name in keyof Records[Type]]?: SqlValue };
  };
};
type FieldOf<Type> = `${KindOf<NonNullable<Type>>}${null extends Type ? '?' : ''}`;
type KindOf<Type> = Type extends string ? 'text' : Type extends number ? 'int' | 'real' : 'bool';

type Writer = Pick<Engine, 'run'>;

const columnTypes = { text: 'TEXT', int: 'INTEGER', real: 'REAL', bool: 'INTEGER' };

export const isOptional = (field: Field) => field.endsWith('?');
export const kindOf = (field: Field) => field.replace('?', '') as FieldKind;

export const quoteName = (name: string) => `"${name}"`;

const toSqlLiteral = (value: SqlValue) =>
  typeof value === 'string' ? `'${value.replaceAll("'", "''")}'` : `${value}`;

export function createTable(engine: Writer, table: string, type: TypeSchema) {
  const { key, fields, defaults = {} } = type;
  const columns = Object.entries(fields).map(([name, field]) => {
    const value = defaults[name];
    return [
      quoteName(name),
      columnTypes[kindOf(field)],
      isOptional(field) ? '' : 'NOT NULL',
      name === key ? 'PRIMARY KEY' : '',
      value === undefined ? '' : `DEFAULT ${toSqlLiteral(value)}`,
    ]
      .filter(Boolean)
      .join(' ');
  });
  engine.run(`CREATE TABLE ${quoteName(table)} (${columns.join(', ')})`);
}

export function createIndexes(engine: Writer, table: string, { index = [] }: TypeSchema) {
  for (const name of index)
    engine.run(
      `CREATE INDEX ${quoteName(`${table} ${name}`)} ON ${quoteName(table)} (${quoteName(name)})`,
    );
}

export function createTables(engine: Writer, schema: Schema) {
  for (const [type, typeSchema] of Object.entries(schema)) {
    createTable(engine, type, typeSchema);
    createIndexes(engine, type, typeSchema);
  }
}
