/** A JSON text that remembers the type of its value. Any other string can be assigned to it, too. */
export type JsonText<Value> = string & { readonly __valueType?: Value };

export const toJson = <Value>(value: Value): JsonText<Value> => JSON.stringify(value);

/** Returns undefined for an empty or invalid text, so that one damaged row can't break a whole list. */
export function fromJson<Value>(text: JsonText<Value> | null | undefined): Value | undefined {
  try {
    return text ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}
