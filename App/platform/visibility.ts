import { AppState } from 'react-native';

/** Called when the app leaves the front: the last moment to finish a write. */
export function onHidden(work: () => void) {
  const listener = AppState.addEventListener('change', (state) => {
    if (state !== 'active') work();
  });
  return () => listener.remove();
}
