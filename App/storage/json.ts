/** A JSON text. `Value` is the type of its parsed value, which `fromJson` returns. Any string can be assigned to it. */
export type JsonText<Value> = string & { readonly __valueType?: Value };

export const toJson = <Value>(value: Value): JsonText<Value> => JSON.stringify(value);

/** Returns undefined for a missing or invalid text, so that one damaged row doesn't break a whole list. */
export function fromJson<Value>(text: JsonText<Value> | null | undefined): Value | undefined {
  try {
    return text ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}
