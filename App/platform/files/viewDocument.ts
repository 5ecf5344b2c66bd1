import { File } from 'expo-file-system';
import { knownType } from './fileNames';
import { getExtFromName, shownAddress } from './Utils';

/** Shows a file of this device with the system's own viewer or an app that can. Fails when there is none. */
export async function viewDocument(address: string, name: string) {
  const { shown } = await shownAddress(address);
  // Android itself finds the type only of names in plain letters.
  await File.preview(new File(shown), { mimeType: knownType(getExtFromName(name)) });
}
