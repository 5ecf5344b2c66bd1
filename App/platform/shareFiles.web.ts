import { contentOf } from './files';
import type { SharedFile } from './shareFiles';
import { viewDocument } from './viewDocument';

export type { SharedFile } from './shareFiles';

/** Browsers without a sheet of their own save the files, from where they can be sent. */
export async function shareFiles(files: SharedFile[]) {
  const contents = await Promise.all(
    files.map(async ({ address, name }) => {
      const content = await contentOf(address);
      return new File([content], name, { type: content.type });
    }),
  );
  if (navigator.canShare?.({ files: contents })) {
    await navigator.share({ files: contents }).catch((error: unknown) => {
      // The user turned back.
      if (!(error instanceof DOMException && error.name === 'AbortError')) throw error;
    });
    return;
  }
  for (const { address, name } of files) await viewDocument(address, name);
}
