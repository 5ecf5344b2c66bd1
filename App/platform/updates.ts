import * as Updates from 'expo-updates';
import { AppState } from 'react-native';

/**
 * Downloads updates of the app's scripts, at the start and whenever the user returns to the app. An update is used from
 * the next start on.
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
