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

/** Makes the text of the status bar white while this is mounted. Use it on dark pages. */
export function LightStatusBar() {
  useEffect(() => {
    add(1);
    return () => add(-1);
  }, []);
  return <StatusBar barStyle="light-content" />;
}

/** For the pages of the native navigation stack: iOS takes the style from them and ignores `StatusBar`. */
export function useStatusBarStyle() {
  const isDark = useSyncExternalStore(listen, () => dark > 0);
  if (!isIos) return undefined;
  return isDark ? 'light' : 'dark';
}
