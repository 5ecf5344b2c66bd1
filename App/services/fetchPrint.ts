import { storeFile } from '../platform/files/Utils';
import { renewedToken } from './renewal';
import type { Token } from './who';

/** Every PDF says so near its beginning; a filter's page does not. */
const isPdf = (bytes: Uint8Array) =>
  String.fromCharCode(...bytes.subarray(0, 1024)).includes('%PDF-');

/**
 * Has the web site draw a document, and answers where that lies on this device: `path` within the app's folder of files.
 * The site takes the token in the body, as `request`.
 */
export async function fetchPrint(
  address: string,
  fields: Record<string, number>,
  token: Token,
  path: string,
  signal: AbortSignal,
): Promise<string> {
  const ask = (request: string) =>
    fetch(address, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ ...fields, request }),
      signal,
    });
  let answer = await ask(token);
  const renewed = answer.status === 401 ? await renewedToken(token) : null;
  if (renewed) answer = await ask(renewed);
  if (answer.status !== 200) throw new Error(`The server answered with status ${answer.status}`);
  const bytes = new Uint8Array(await answer.arrayBuffer());
  if (!isPdf(bytes)) throw new Error('The server answered with something else than a document');
  return storeFile(path, bytes);
}
