export type UrlValue = string | number | boolean | null | undefined;

/**
 * URL-encodes a value. A shortened text may end with half an emoji. This half is replaced with "\uFFFD", because
 * `encodeURIComponent` would throw an error.
 */
export const encodeUrlValue = (value: UrlValue) =>
  encodeURIComponent(String(value ?? '').replace(/[\uD800-\uDFFF]/gu, '\uFFFD'));

/**
 * Creates a path, as in path`/cities/${code}`. Encodes each value, so that a "/" or "&" in it doesn't change the path.
 */
export const path = (parts: TemplateStringsArray, ...values: UrlValue[]) =>
  String.raw({ raw: parts }, ...values.map(encodeUrlValue));

export const joinUrl = (base: string, relativePath: string) =>
  `${base.replace(/\/+$/, '')}/${relativePath.replace(/^\//, '')}`;
