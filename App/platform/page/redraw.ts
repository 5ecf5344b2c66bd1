import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { shownAddress } from '../files/Utils';

export type Drawing = {
  /** Quarter turns to the right. */
  turns?: number;
  /** What is kept of the turned picture, in parts of its width and height. */
  crop?: { x: number; y: number; width: number; height: number };
  /** It is made smaller until it fits. */
  within?: { width: number; height: number };
};
export type Drawn = { uri: string; width: number; height: number };

/** The picture as a JPEG in a file that does not last. */
export async function redraw(address: string, drawing: Drawing): Promise<Drawn> {
  const { turns = 0, crop, within } = drawing;
  const { shown } = await shownAddress(address);
  // No larger than what is kept of it needs: a camera's whole picture takes 48 MB of memory.
  const side =
    within &&
    Math.ceil(
      Math.max(within.width, within.height) / Math.min(crop?.width ?? 1, crop?.height ?? 1),
    );
  const bounds = side ? { maxWidth: side, maxHeight: side } : undefined;
  const turned = await ImageManipulator.manipulate(shown, bounds)
    .rotate(turns * 90)
    .renderAsync();
  const next = ImageManipulator.manipulate(turned);
  let { width, height } = turned;
  if (crop) {
    const [originX, originY] = [crop.x * width, crop.y * height];
    width *= crop.width;
    height *= crop.height;
    next.crop({ originX, originY, width, height });
  }
  if (within) {
    const scale = Math.min(1, within.width / width, within.height / height);
    if (scale < 1) next.resize({ width: Math.round(width * scale) });
  }
  const drawn = await next.renderAsync();
  return drawn.saveAsync({ format: SaveFormat.JPEG, compress: 1 });
}
