import { isIos } from '../../platform/device';
import { AppConfig } from '../../shell/store/Config';
import { fromJson, type JsonText } from '../json';

export type Maybe<Value> = Value | null | undefined;

/**
 * Creates the function that makes getters for one type of record. The getter `field('Name')` returns the field, or
 * undefined if there is no record; `field('Name', '')` returns '' if the field is missing or empty.
 */
export function createFieldGetter<Fields extends object>() {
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

/** Returns the full URL for a path that is relative to the asset URL; undefined without a path. */
export const toAssetUrl = (path: Maybe<string>) =>
  path ? `${AppConfig.assetUrl}${path}` : undefined;

/** Image viewers expect the extension at the end of the URL, so it is repeated after a version: "a.jpg?v=1.jpg". */
export function versionedPath(path: string) {
  const extension = /.\.\w+\?v=\d/.test(path) && /\.(?:jpg|png|jpeg|bmp)/i.exec(path)?.[0];
  return extension ? path + extension : path;
}

export const toImageUrl = (path: Maybe<string>) => toAssetUrl(path && versionedPath(path));

/** Turns a single value into a list with one item, and a missing one into an empty list. */
export const toList = <Item>(value: Maybe<Item | Item[]>): Item[] =>
  Array.isArray(value) ? [...value] : value ? [value] : [];

/** Parses a list that is stored as JSON; returns [] if it is missing or invalid. */
export const parseList = <Item>(text: Maybe<JsonText<Item[]>>): Item[] => fromJson(text) ?? [];

export const fullName = (user?: { FirstName?: string; LastName?: string }) =>
  `${user?.FirstName ?? ''} ${user?.LastName ?? ''}`.trim();

/** Returns the URL of an image picked on this device: Android paths need "file://" in front. */
export const toFileUrl = (path: string) =>
  isIos || path.includes('file://') ? path : `file://${path}`;
