import { reloadAppAsync } from 'expo';
import { File, Paths } from 'expo-file-system';

const mark = () => new File(Paths.cache, 'restarted');

export function restartApp(): void {
  mark().create({ overwrite: true });
  void reloadAppAsync();
}

/** Answered once: after a restart the system hands over again what launched the app. */
export function wasRestarted(): boolean {
  const found = mark();
  if (!found.exists) return false;
  found.delete();
  return true;
}
