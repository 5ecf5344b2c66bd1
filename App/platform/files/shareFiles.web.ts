import { contentOf } from './files';
import type { SharedFile } from './shareFiles';

export type { SharedFile } from './shareFiles';

/** How long the browser may need to save the file from its object URL. */
const REVOKE_URL_DELAY_MS = 60_000;

async function toFile(file: SharedFile) {
  const content = await contentOf(file.address);
  return new File([content], file.name, { type: content.type });
}

/** Opens the share dialog. If the browser has none, it downloads the files instead. */
export async function shareFiles(shared: SharedFile[]) {
  const files = await Promise.all(shared.map(toFile));
  if (navigator.canShare?.({ files })) {
    await navigator.share({ files }).catch((error: unknown) => {
      // `AbortError` means that the user has closed the share dialog.
      if (!(error instanceof DOMException && error.name === 'AbortError')) throw error;
    });
    return;
  }
  for (const file of files) {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file);
    link.download = file.name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), REVOKE_URL_DELAY_MS);
  }
}
