export type UrlValue = string | number | boolean | null | undefined;

/** Text that was cut off may end in half an emoji, for which `encodeURIComponent` would throw. */
export const encode = (value: UrlValue) =>
  encodeURIComponent(String(value ?? '').replace(/[\uD800-\uDFFF]/gu, '\uFFFD'));

/** path`/cities/${code}` encodes each value. So a "/" or "&" that a user has typed doesn't change the request. */
export const path = (parts: TemplateStringsArray, ...values: UrlValue[]) =>
  String.raw({ raw: parts }, ...values.map(encode));

export const joinUrl = (base: string, rest: string) =>
  `${base.replace(/\/+$/, '')}/${rest.replace(/^\//, '')}`;
