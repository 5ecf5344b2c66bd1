import { CANCEL } from 'redux-saga';
import { storeFile } from '../platform/files/Utils';
import type { Token } from './credentials';
import { renewToken } from './renewal';
import { withTimeoutAndRetry } from './request';

/** False for replies that don't come from the server, such as the page of a school's web filter. */
const isPdf = (bytes: Uint8Array) =>
  String.fromCharCode(...bytes.subarray(0, 1024)).includes('%PDF-');

/**
 * Downloads a PDF that the website creates, and returns the address of the local file. `path` is relative to the app's
 * file folder. The website expects the access token in the field `request`, not in a header. The request is aborted if
 * the saga that waits for the PDF is cancelled.
 */
export function downloadPdf(
  url: string,
  fields: Record<string, number>,
  token: Token,
  path: string,
  timeoutMs?: number,
): Promise<string> {
  const controller = new AbortController();
  async function requestPdf(signal: AbortSignal) {
    const send = (accessToken: string) =>
      fetch(url, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ ...fields, request: accessToken }),
        signal,
      });
    let response = await send(token);
    const newToken = response.status === 401 ? await renewToken(token) : null;
    if (newToken) response = await send(newToken);
    return { status: response.status, bytes: new Uint8Array(await response.arrayBuffer()) };
  }
  async function download() {
    // With `isReadOnly`, an interrupted request is repeated. iOS interrupts it if the user leaves the app, which is
    // likely, because the server may take minutes to create the PDF.
    const options = { timeoutMs, signal: controller.signal, isReadOnly: true };
    const { status, bytes } = await withTimeoutAndRetry(options, requestPdf);
    if (status !== 200) throw new Error(`The server answered with status ${status}`);
    if (!isPdf(bytes)) throw new Error('The server answered with something else than a document');
    return storeFile(path, bytes);
  }
  return Object.assign(download(), { [CANCEL]: () => controller.abort() });
}
