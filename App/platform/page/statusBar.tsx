import { useEffect, useSyncExternalStore } from 'react';
import { StatusBar } from 'react-native';
import { isIos } from '../device';

let darkPageCount = 0;
const listeners = new Set<() => void>();
function addDarkPages(count: number) {
  darkPageCount += count;
  for (const listener of listeners) listener();
}
function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** Makes the text of the status bar white as long as this component is mounted. Use it on dark pages. */
export function LightStatusBar() {
  useEffect(() => {
    addDarkPages(1);
    return () => addDarkPages(-1);
  }, []);
  return <StatusBar barStyle="light-content" />;
}

/**
 * Returns the status bar style to set on the pages of the native navigation stack: with such a stack, iOS ignores the
 * component `StatusBar`. Undefined on Android.
 */
export function useStatusBarStyle() {
  const isDark = useSyncExternalStore(subscribe, () => darkPageCount > 0);
  if (!isIos) return undefined;
  return isDark ? 'light' : 'dark';
}
