import { contentOf } from './files';
import type { SharedFile } from './shareFiles';

export type { SharedFile } from './shareFiles';

/** How long a browser may take to fetch a download from the page. */
const FETCHED_AFTER = 60_000;

async function read(file: SharedFile) {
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
