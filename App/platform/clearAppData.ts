import { reloadAppAsync } from 'expo';
import { Paths } from 'expo-file-system';
import { isIos } from './device';

/** False on iOS, where users can delete the app and install it again instead. */
export const canClearAppData = !isIos;

/** Deletes all files of the app and restarts it. Close the database first, because its file is deleted, too. */
export async function clearAppData(): Promise<void> {
  for (const folder of [Paths.document, Paths.cache]) {
    for (const entry of folder.list()) entry.delete();
  }
  await reloadAppAsync();
}
