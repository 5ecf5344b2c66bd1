import { useSyncExternalStore } from 'react';

/** A value beside the app's store, for what lives only on the screen; it can be set from anywhere. */
export function held<Value>(first: Value) {
  let value = first;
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
