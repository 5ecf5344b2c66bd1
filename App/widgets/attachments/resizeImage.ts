import { importFile } from '../../platform/files/Utils';
import { transformImage } from '../../platform/page/transformImage';

const DEFAULT_SIDE_PX = 800;

/** Saves the picture as a JPEG in the app's own folder, reduced to the given size. */
export async function resizeImage(
  url: string,
  width?: number,
  height?: number,
  name = 'photo.jpg',
) {
  const resized = await transformImage(url, {
    maxSize: { width: width || DEFAULT_SIDE_PX, height: height || DEFAULT_SIDE_PX },
  });
  const saved = await importFile(resized.uri, name);
  return { ...saved, path: saved.uri };
}
