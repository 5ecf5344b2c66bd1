import { contentOf } from './files';
import type { SharedFile } from './shareFiles';

export type { SharedFile } from './shareFiles';

/** How long the browser may need to save the file from its object URL. */
const REVOKE_URL_DELAY_MS = 60_000;

async function toFile(file: SharedFile) {
  const content = await contentOf(file.address);
  return new File([content], file.name, { type: content.type });
}

/** Opens the share dialog. If the browser has none, or refuses to share these files, it downloads them instead. */
export async function shareFiles(shared: SharedFile[]) {
  const files = await Promise.all(shared.map(toFile));
  if (navigator.canShare?.({ files })) {
    try {
      return await navigator.share({ files });
    } catch (error) {
      const errorName = error instanceof DOMException && error.name;
      // `AbortError` means that the user has closed the share dialog.
      if (errorName === 'AbortError') return;
      // `NotAllowedError` means that the browser can't share this type of file, or that the press was too long ago.
      if (errorName !== 'NotAllowedError') throw error;
    }
  }
  for (const file of files) {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file);
    link.download = file.name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), REVOKE_URL_DELAY_MS);
  }
}
