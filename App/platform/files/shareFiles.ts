import { File, Paths } from 'expo-file-system';
import { shareAsync } from 'expo-sharing';
import { toDisplayUrl } from './Utils';

/** `address` is the URL of a file, or a data URL with a PNG picture. */
export type SharedFile = { address: string; name: string };

const PNG_DATA_URL_PREFIX = 'data:image/png;base64,';

async function writePicture(base64: string, name: string) {
  const file = new File(Paths.cache, name);
  file.create({ overwrite: true });
  await file.write(Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)));
  return file.uri;
}

/** Opens the phone's share dialog once for each file, because `shareAsync` accepts only one file. */
export async function shareFiles(files: SharedFile[]) {
  for (const { address, name } of files) {
    const url = address.startsWith(PNG_DATA_URL_PREFIX)
      ? await writePicture(address.slice(PNG_DATA_URL_PREFIX.length), name)
      : (await toDisplayUrl(address)).url;
    await shareAsync(url);
  }
}
