import { File } from 'expo-file-system';
import { redraw } from '../page/redraw';
import { getExtFromName, getMimeTypeFromExt } from './fileNames';
import { shownAddress } from './Utils';

const LARGEST_PHOTO = 1_000_000;
/** In pixels, about the width of a tablet's screen. */
const SIDE = 1600;

async function read(address: string) {
  const { shown } = await shownAddress(address);
  const type = getMimeTypeFromExt(getExtFromName(shown));
  const whole = new File(shown);
  const isLarge = type === 'image/jpeg' && whole.size > LARGEST_PHOTO;
  const file = isLarge
    ? new File((await redraw(shown, { within: { width: SIDE, height: SIDE } })).uri)
    : whole;
  const content = await file.base64();
  if (isLarge) file.delete();
  return `data:${type};base64,${content}`;
}

let last: Promise<unknown> = Promise.resolve();

/** Returns a local picture as a data URL. Converts one at a time: a text with many photos would use up the memory. */
export function dataAddress(address: string): Promise<string> {
  const done = last.then(() => read(address));
  last = done.catch(() => {});
  return done;
}
