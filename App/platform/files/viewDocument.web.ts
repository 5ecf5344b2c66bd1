import { getExtFromName, shownAddress } from './Utils';

/** How long a browser may take to fetch a download from the page. */
const FETCHED_AFTER = 60_000;

/**
 * Hands a file to the computer's own programs. It is never opened as a page: somebody else's file would then run with
 * the app's rights.
 */
export async function viewDocument(address: string, name: string) {
  const file = await shownAddress(address);
  const link = document.createElement('a');
  link.href = file.shown;
  link.download = name || `document.${getExtFromName(address)}`;
  link.click();
  setTimeout(() => file.release(), FETCHED_AFTER);
}
