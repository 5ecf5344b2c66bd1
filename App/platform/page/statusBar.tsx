import { useEffect, useSyncExternalStore } from 'react';
import { StatusBar } from 'react-native';
import { isIos } from '../device';

let darkPages = 0;
const listeners = new Set<() => void>();
function addDarkPages(count: number) {
  darkPages += count;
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
    addDarkPages(1);
    return () => addDarkPages(-1);
  }, []);
  return <StatusBar barStyle="light-content" />;
}

/** For the pages of the native navigation stack: iOS takes the style from them and ignores `StatusBar`. */
export function useStatusBarStyle() {
  const isDark = useSyncExternalStore(listen, () => darkPages > 0);
  if (!isIos) return undefined;
  return isDark ? 'light' : 'dark';
}
