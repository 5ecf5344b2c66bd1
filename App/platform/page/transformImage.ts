import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { toDisplayUrl } from '../files/Utils';

export type ImageTransform = {
  /** Number of clockwise rotations by 90°. */
  quarterTurns?: number;
  /** The part of the rotated picture to keep, as fractions of its width and height. */
  crop?: { x: number; y: number; width: number; height: number };
  /** Maximum size in pixels. A larger picture is shrunk. */
  maxSize?: { width: number; height: number };
};
export type TransformedImage = { uri: string; width: number; height: number };

/** Rotates, crops and shrinks a picture. Saves the result as a JPEG in a temporary file. */
export async function transformImage(
  address: string,
  transform: ImageTransform,
): Promise<TransformedImage> {
  const { quarterTurns = 0, crop, maxSize } = transform;
  const { url } = await toDisplayUrl(address);
  // Loads the picture no larger than necessary, because a photo in full size needs 48 MB of memory.
  const maxSide =
    maxSize &&
    Math.ceil(
      Math.max(maxSize.width, maxSize.height) / Math.min(crop?.width ?? 1, crop?.height ?? 1),
    );
  const bounds = maxSide ? { maxWidth: maxSide, maxHeight: maxSide } : undefined;
  const rotated = await ImageManipulator.manipulate(url, bounds)
    .rotate(quarterTurns * 90)
    .renderAsync();
  const edited = ImageManipulator.manipulate(rotated);
  let { width, height } = rotated;
  if (crop) {
    const [originX, originY] = [crop.x * width, crop.y * height];
    width *= crop.width;
    height *= crop.height;
    edited.crop({ originX, originY, width, height });
  }
  if (maxSize) {
    const scale = Math.min(1, maxSize.width / width, maxSize.height / height);
    if (scale < 1) edited.resize({ width: Math.round(width * scale) });
  }
  const result = await edited.renderAsync();
  return result.saveAsync({ format: SaveFormat.JPEG, compress: 1 });
}
