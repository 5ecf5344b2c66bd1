/**
 * Caches the result for each input object. Use it for selectors that create a list: they run on every change of the
 * store, and a new list each time would render the pages again.
 */
export function memoize<Input extends object, Value>(compute: (input: Input) => Value) {
  const results = new WeakMap<Input, Value>();
  return (input: Input): Value => {
    const value = results.get(input) ?? compute(input);
    results.set(input, value);
    return value;
  };
}
