import { useSyncExternalStore } from 'react';

/**
 * Creates a value outside the Redux store, for example for the current toast. Components read the value with `use()`.
 */
export function observable<Value>(initialValue: Value) {
  let value = initialValue;
  const listeners = new Set<() => void>();
  const get = () => value;
  const listen = (listener: () => void) => {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  };
  const set = (next: Value) => {
    value = next;
    for (const listener of listeners) listener();
  };
  return { get, set, listen, use: () => useSyncExternalStore(listen, get, get) };
}
