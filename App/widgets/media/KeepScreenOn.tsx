import { useKeepAwake } from 'expo-keep-awake';

/**
 * Keeps the screen on as long as this component is rendered. Use it for recordings and sounds: a phone that nobody
 * touches goes to sleep, which would end them.
 */
export function KeepScreenOn() {
  useKeepAwake(undefined, { suppressDeactivateWarnings: true });
  return null;
}
