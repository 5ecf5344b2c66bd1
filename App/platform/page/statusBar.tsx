import { useEffect, useSyncExternalStore } from 'react';
import { StatusBar } from 'react-native';
import { isIos } from '../device';

let dark = 0;
const listeners = new Set<() => void>();
function add(pages: number) {
  dark += pages;
  for (const listener of listeners) listener();
}
function listen(listener: () => void) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** The clock and the signs beside it are white while this is drawn: for a dark page. */
export function LightStatusBar() {
  useEffect(() => {
    add(1);
    return () => add(-1);
  }, []);
  return <StatusBar barStyle="light-content" />;
}

/** iOS asks the page of the system's own stack, and nothing else. */
export function useStatusBarStyle() {
  const isDark = useSyncExternalStore(listen, () => dark > 0);
  if (!isIos) return undefined;
  return isDark ? 'light' : 'dark';
}
