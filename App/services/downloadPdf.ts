import { storeFile } from '../platform/files/Utils';
import type { Token } from './credentials';
import { renewToken } from './renewal';

/** False for replies that don't come from the server, such as the page of a school's web filter. */
const isPdf = (bytes: Uint8Array) =>
  String.fromCharCode(...bytes.subarray(0, 1024)).includes('%PDF-');

/**
 * Downloads a PDF that the website creates, and returns the address of the local file. `path` is relative to the app's
 * file folder. The website expects the access token in the field `request`, not in a header.
 */
export async function downloadPdf(
  url: string,
  fields: Record<string, number>,
  token: Token,
  path: string,
  signal: AbortSignal,
): Promise<string> {
  const requestPdf = (accessToken: string) =>
    fetch(url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ ...fields, request: accessToken }),
      signal,
    });
  let response = await requestPdf(token);
  const newToken = response.status === 401 ? await renewToken(token) : null;
  if (newToken) response = await requestPdf(newToken);
  if (response.status !== 200)
    throw new Error(`The server answered with status ${response.status}`);
  const bytes = new Uint8Array(await response.arrayBuffer());
  if (!isPdf(bytes)) throw new Error('The server answered with something else than a document');
  return storeFile(path, bytes);
}
