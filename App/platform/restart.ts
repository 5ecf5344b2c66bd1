import { reloadAppAsync } from 'expo';
import { File, Paths } from 'expo-file-system';

const restartMarker = () => new File(Paths.cache, 'restarted');

export function restartApp(): void {
  restartMarker().create({ overwrite: true });
  void reloadAppAsync();
}

/**
 * Whether the app has just restarted itself. Then the link that the system reports was already opened before the
 * restart. True only for the first call.
 */
export function wasRestarted(): boolean {
  const marker = restartMarker();
  if (!marker.exists) return false;
  marker.delete();
  return true;
}
