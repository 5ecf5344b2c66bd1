export type Value = string | number | boolean | null | undefined;

/** One value as part of an address or a form. A half of an emoji, left by cut text, would make the encoder throw. */
export const encode = (value: Value) =>
  encodeURIComponent(String(value ?? '').replace(/[\uD800-\uDFFF]/gu, '\uFFFD'));

/** path`/cities/${code}`: whatever people typed stays one segment or one query value. */
export const path = (texts: TemplateStringsArray, ...values: Value[]) =>
  String.raw({ raw: texts }, ...values.map(encode));

export const join = (base: string, rest: string) =>
  `${base.replace(/\/+$/, '')}/${rest.replace(/^\//, '')}`;
