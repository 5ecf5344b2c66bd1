import { shareAsync } from 'expo-sharing';
import { shownAddress } from './Utils';

export type SharedFile = { address: string; name: string };

/** One after the other: the phone's sheet takes a single file from us. */
export async function shareFiles(files: SharedFile[]) {
  for (const { address } of files) await shareAsync((await shownAddress(address)).shown);
}
