/**
 * Remembers the answer for each value that it was made from: pages read it at every change of the store, and a new list
 * each time would redraw them.
 */
export function once<From extends object, Value>(make: (from: From) => Value) {
  const known = new WeakMap<From, Value>();
  return (from: From): Value => {
    const value = known.get(from) ?? make(from);
    known.set(from, value);
    return value;
  };
}
