import { File, Paths } from 'expo-file-system';
import { shareAsync } from 'expo-sharing';
import { shownAddress } from './Utils';

/** `address` is a file's, or holds a whole SVG picture as Base64. */
export type SharedFile = { address: string; name: string };

const SVG = 'data:image/svg+xml;base64,';

async function pictureFile(picture: string, name: string) {
  const file = new File(Paths.cache, `${name}.svg`);
  file.create({ overwrite: true });
  await file.write(atob(picture));
  return file.uri;
}

/** One after the other: the phone's sheet takes a single file from us. */
export async function shareFiles(files: SharedFile[]) {
  for (const { address, name } of files) {
    const isPicture = address.startsWith(SVG);
    const shown = isPicture
      ? await pictureFile(address.slice(SVG.length), name)
      : (await shownAddress(address)).shown;
    await shareAsync(shown);
  }
}
