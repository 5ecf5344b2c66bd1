import { keepFile } from '../../platform/files/Utils';
import { redraw } from '../../platform/page/redraw';

const SIDE = 800;

/** Saves the picture as a JPEG in the app's own folder, reduced to the given size. */
export async function resizeImage(
  address: string,
  width?: number,
  height?: number,
  name = 'photo.jpg',
) {
  const drawn = await redraw(address, { within: { width: width || SIDE, height: height || SIDE } });
  const kept = await keepFile(drawn.uri, name);
  return { ...kept, path: kept.uri };
}
