import { reloadAppAsync } from 'expo';
import { Paths } from 'expo-file-system';
import { isIos } from './device';

/** False on iOS: the settings then don't offer to delete the app's data. Users can delete the app instead. */
export const canClearAppData = !isIos;

/** Deletes all files of the app and restarts it. Close the database first, because its file is deleted, too. */
export async function clearAppData(): Promise<void> {
  for (const folder of [Paths.document, Paths.cache]) {
    for (const entry of folder.list()) entry.delete();
  }
  await reloadAppAsync();
}
