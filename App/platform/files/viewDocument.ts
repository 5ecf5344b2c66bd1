import { File } from 'expo-file-system';
import { findMimeType } from './fileNames';
import { getExtFromName, toDisplayUrl } from './Utils';

/** Opens a local file in another app. Throws if no app can open it. */
export async function viewDocument(address: string, name: string) {
  const { url } = await toDisplayUrl(address);
  // Without `mimeType`, Android recognises the file type only if the file name consists of plain letters.
  await File.preview(new File(url), { mimeType: findMimeType(getExtFromName(name)) });
}
