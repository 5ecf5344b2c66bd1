import { useKeepAwake } from 'expo-keep-awake';

/**
 * Keeps the screen on as long as this component is rendered. Use it for recordings and sounds, because they end when the
 * phone goes to sleep.
 */
export function KeepScreenOn() {
  useKeepAwake(undefined, { suppressDeactivateWarnings: true });
  return null;
}
