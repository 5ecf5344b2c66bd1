import { File } from 'expo-file-system';
import { transformImage } from '../page/transformImage';
import { getExtFromName, getMimeTypeFromExt } from './fileNames';
import { toDisplayUrl } from './Utils';

const MAX_PHOTO_BYTES = 1_000_000;
/** Maximum width and height of a photo in pixels: about the width of a tablet's screen. */
const MAX_PHOTO_SIDE = 1600;

async function readAsDataUrl(address: string) {
  const { url } = await toDisplayUrl(address);
  const type = getMimeTypeFromExt(getExtFromName(url));
  const original = new File(url);
  const isLarge = type === 'image/jpeg' && original.size > MAX_PHOTO_BYTES;
  const file = isLarge
    ? new File(
        (await transformImage(url, { maxSize: { width: MAX_PHOTO_SIDE, height: MAX_PHOTO_SIDE } }))
          .uri,
      )
    : original;
  const content = await file.base64();
  if (isLarge) file.delete();
  return `data:${type};base64,${content}`;
}

let lastConversion: Promise<unknown> = Promise.resolve();

/**
 * Returns a local picture as a data URL. Converts only one picture at a time, because the photos of a long text would
 * otherwise use up the memory.
 */
export function toDataUrl(address: string): Promise<string> {
  const conversion = lastConversion.then(() => readAsDataUrl(address));
  lastConversion = conversion.catch(() => {});
  return conversion;
}
