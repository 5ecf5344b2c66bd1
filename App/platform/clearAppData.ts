import { reloadAppAsync } from 'expo';
import { Paths } from 'expo-file-system';
import { isIos } from './device';

/** iOS has no such habit: there the app is removed and installed again. */
export const canClearAppData = !isIos;

/** Deletes every file of the app and starts it afresh. Whoever holds a file open closes it first. */
export async function clearAppData(): Promise<void> {
  for (const folder of [Paths.document, Paths.cache]) {
    for (const entry of folder.list()) entry.delete();
  }
  await reloadAppAsync();
}
