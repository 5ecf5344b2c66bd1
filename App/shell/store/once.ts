/**
 * Caches the result for each input object. Selectors that make a list need it: they run on every change of the store,
 * and a new list each time would render the pages again.
 */
export function once<From extends object, Value>(make: (from: From) => Value) {
  const known = new WeakMap<From, Value>();
  return (from: From): Value => {
    const value = known.get(from) ?? make(from);
    known.set(from, value);
    return value;
  };
}
