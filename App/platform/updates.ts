import * as Updates from 'expo-updates';
import { AppState } from 'react-native';

/**
 * Downloads new scripts of the app at the start and whenever the user comes back. They are used from the next start on.
 */
export function watchForUpdates(onError: (error: unknown) => void) {
  const check = async () => {
    if (__DEV__ || !Updates.isEnabled) return;
    const { isAvailable } = await Updates.checkForUpdateAsync();
    if (isAvailable) await Updates.fetchUpdateAsync();
  };
  void check().catch(onError);
  AppState.addEventListener('change', (state) => {
    if (state === 'active') void check().catch(onError);
  });
}
