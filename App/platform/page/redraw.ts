import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { shownAddress } from '../files/Utils';

export type Drawing = {
  /** Number of clockwise rotations by 90°. */
  turns?: number;
  /** The part of the rotated picture to keep, as fractions of its width and height. */
  crop?: { x: number; y: number; width: number; height: number };
  /** Maximum size in pixels. A larger picture is shrunk. */
  within?: { width: number; height: number };
};
export type Drawn = { uri: string; width: number; height: number };

/** Returns a JPEG in a temporary file. */
export async function redraw(address: string, drawing: Drawing): Promise<Drawn> {
  const { turns = 0, crop, within } = drawing;
  const { shown } = await shownAddress(address);
  // Loads the picture no larger than necessary: in full size, a photo needs 48 MB of memory.
  const maxSide =
    within &&
    Math.ceil(
      Math.max(within.width, within.height) / Math.min(crop?.width ?? 1, crop?.height ?? 1),
    );
  const bounds = maxSide ? { maxWidth: maxSide, maxHeight: maxSide } : undefined;
  const rotated = await ImageManipulator.manipulate(shown, bounds)
    .rotate(turns * 90)
    .renderAsync();
  const next = ImageManipulator.manipulate(rotated);
  let { width, height } = rotated;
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
