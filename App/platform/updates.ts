import * as Updates from 'expo-updates';
import { AppState } from 'react-native';

/** New scripts, signed by the maker, are fetched at the start and on each return; they run from the next start on. */
export function watchForUpdates(failed: (error: unknown) => void) {
  const check = async () => {
    if (__DEV__ || !Updates.isEnabled) return;
    const { isAvailable } = await Updates.checkForUpdateAsync();
    if (isAvailable) await Updates.fetchUpdateAsync();
  };
  void check().catch(failed);
  AppState.addEventListener('change', (state) => {
    if (state === 'active') void check().catch(failed);
  });
}
