import { reloadAppAsync } from 'expo';
import { File, Paths } from 'expo-file-system';

const getRestartMarker = () => new File(Paths.cache, 'restarted');

export function restartApp(): void {
  getRestartMarker().create({ overwrite: true });
  void reloadAppAsync();
}

/**
 * Whether the app has just restarted itself. If so, don't open the link that the system reports: it was opened before
 * the restart. Only the first call after a restart returns true.
 */
export function wasRestarted(): boolean {
  const marker = getRestartMarker();
  if (!marker.exists) return false;
  marker.delete();
  return true;
}
