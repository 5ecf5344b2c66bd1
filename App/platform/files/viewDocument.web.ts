import { getExtFromName, toDisplayUrl } from './Utils';

/** How long the browser may need to save the file from its object URL. */
const DOWNLOAD_MS = 60_000;

/**
 * Downloads the file. Never open it in the browser instead: scripts in another user's file could read the app's data.
 */
export async function viewDocument(address: string, name: string) {
  const file = await toDisplayUrl(address);
  const link = document.createElement('a');
  link.href = file.url;
  link.download = name || `document.${getExtFromName(address)}`;
  link.click();
  setTimeout(() => file.release(), DOWNLOAD_MS);
}
