import { isIos } from '../../platform/device';
import { AppConfig } from '../../shell/store/Config';
import { fromJson, type JsonText } from '../json';

export type Maybe<Value> = Value | null | undefined;

/**
 * Makes the plain getters of one kind of record: `field('Name')` answers the field as it came (nothing for a
 * missing record), `field('Name', '')` answers '' in place of a missing one.
 */
export function fieldsOf<Fields extends object>() {
  function field<Key extends keyof Fields>(
    key: Key,
  ): <From extends Maybe<Fields>>(
    record: From,
  ) => Fields[Key] | (From extends Fields ? never : undefined);
  function field<Key extends keyof Fields>(
    key: Key,
    whenMissing: NonNullable<Fields[Key]>,
  ): (record: Maybe<Fields>) => NonNullable<Fields[Key]>;
  function field<Key extends keyof Fields>(key: Key, whenMissing?: Fields[Key]) {
    return (record: Maybe<Fields>) =>
      whenMissing === undefined ? record?.[key] : record?.[key] || whenMissing;
  }
  return field;
}

/** The address of a file that a record names relative to the asset base; nothing without a path. */
export const assetAddress = (path: Maybe<string>) =>
  path ? `${AppConfig.assetUrl}${path}` : undefined;

/** A picture's path may end in a version: it gets its extension again at the end, since viewers go by that. */
export function versionedPath(path: string) {
  const extension = /.\.\w+\?v=\d/.test(path) && /\.(?:jpg|png|jpeg|bmp)/i.exec(path)?.[0];
  return extension ? path + extension : path;
}

export const versionedAddress = (path: Maybe<string>) => assetAddress(path && versionedPath(path));

/** A single value counts as a list of one. */
export const listOf = <Item>(value: Maybe<Item | Item[]>): Item[] =>
  Array.isArray(value) ? [...value] : value ? [value] : [];

/** A list that a stored record keeps as JSON text. */
export const storedList = <Item>(text: Maybe<JsonText<Item[]>>): Item[] => fromJson(text) ?? [];

export const fullName = (user?: { FirstName?: string; LastName?: string }) =>
  `${user?.FirstName ?? ''} ${user?.LastName ?? ''}`.trim();

/** Where a picture that was chosen on this device is. */
export const fileAddress = (path: string) =>
  isIos || path.includes('file://') ? path : `file://${path}`;
