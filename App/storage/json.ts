/** A text that holds a value as JSON; the type remembers which. Any text may stand for it. */
export type JsonText<Value> = string & { readonly __holds?: Value };

export const toJson = <Value>(value: Value): JsonText<Value> => JSON.stringify(value);

/** Nothing for an empty or broken text, so that one bad row never stops a whole list. */
export function fromJson<Value>(text: JsonText<Value> | null | undefined): Value | undefined {
  try {
    return text ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}
