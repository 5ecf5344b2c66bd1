import { File } from 'expo-file-system';
import { shownAddress } from './Utils';

/** Shows a file of this device with the system's own viewer or an app that can. Fails when there is none. */
export async function viewDocument(address: string, _name: string) {
  const { shown } = await shownAddress(address);
  await File.preview(new File(shown));
}
