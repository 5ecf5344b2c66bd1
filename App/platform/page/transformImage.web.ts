import { toDisplayUrl } from '../files/Utils';
import type { ImageTransform, TransformedImage } from './transformImage';

export type { ImageTransform, TransformedImage } from './transformImage';

const QUALITY = 1;

async function loadPicture(address: string) {
  const file = await toDisplayUrl(address);
  try {
    const picture = new Image();
    picture.src = file.url;
    await picture.decode();
    return picture;
  } finally {
    file.release();
  }
}

/**
 * Rotates, crops and shrinks a picture. Returns the URL of a JPEG, which is only valid until the browser tab is closed
 * or reloaded.
 */
export async function transformImage(
  address: string,
  transform: ImageTransform,
): Promise<TransformedImage> {
  const { quarterTurns = 0, crop = { x: 0, y: 0, width: 1, height: 1 }, maxSize } = transform;
  const picture = await loadPicture(address);
  const { naturalWidth, naturalHeight } = picture;
  const isUpright = quarterTurns % 2 === 0;
  const [fullWidth, fullHeight] = isUpright
    ? [naturalWidth, naturalHeight]
    : [naturalHeight, naturalWidth];
  const [croppedWidth, croppedHeight] = [fullWidth * crop.width, fullHeight * crop.height];
  const scale = maxSize
    ? Math.min(1, maxSize.width / croppedWidth, maxSize.height / croppedHeight)
    : 1;

  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(croppedWidth * scale));
  canvas.height = Math.max(1, Math.round(croppedHeight * scale));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('The picture cannot be drawn');
  // JPEG has no transparency: without a background, transparent areas would become black.
  context.fillStyle = '#FFF';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.scale(scale, scale);
  context.translate(fullWidth * (0.5 - crop.x), fullHeight * (0.5 - crop.y));
  context.rotate((quarterTurns * Math.PI) / 2);
  context.drawImage(picture, -naturalWidth / 2, -naturalHeight / 2);

  const jpeg = await new Promise<Blob | null>((resolve) => {
    canvas.toBlob(resolve, 'image/jpeg', QUALITY);
  });
  if (!jpeg) throw new Error('The picture is too large');
  return { uri: URL.createObjectURL(jpeg), width: canvas.width, height: canvas.height };
}
