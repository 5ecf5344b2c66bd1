import { contentOf } from './files';
import type { SharedFile } from './shareFiles';

export type { SharedFile } from './shareFiles';

const PICTURE = 'data:image/svg+xml';
/** Wide enough to be read on any screen. */
const WIDTH = 800;
/** How long a browser may take to fetch a download from the page. */
const FETCHED_AFTER = 60_000;

/** Hardly any other app shows an SVG. */
async function asPng({ address, name }: SharedFile) {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH;
  canvas.height = Math.round((WIDTH * picture.naturalHeight) / picture.naturalWidth);
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('The picture cannot be drawn');
  pen.fillStyle = '#FFF';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const content = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  if (!content) throw new Error('The picture is too large');
  return new File([content], `${name}.png`, { type: 'image/png' });
}

async function read(file: SharedFile) {
  if (file.address.startsWith(PICTURE)) return asPng(file);
  const content = await contentOf(file.address);
  return new File([content], file.name, { type: content.type });
}

/** A browser without a sheet of its own saves the files, from where they can be sent. */
export async function shareFiles(shared: SharedFile[]) {
  const files = await Promise.all(shared.map(read));
  if (navigator.canShare?.({ files })) {
    await navigator.share({ files }).catch((error: unknown) => {
      // The user turned back.
      if (!(error instanceof DOMException && error.name === 'AbortError')) throw error;
    });
    return;
  }
  for (const file of files) {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file);
    link.download = file.name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), FETCHED_AFTER);
  }
}
