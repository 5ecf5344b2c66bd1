import { storeFile } from '../platform/Utils';
import { within } from '../services/request';

/** The server draws the whole plan with its pictures. */
const TIMEOUT_MS = 180_000;

/** Answers where the document lies on this device. */
export const exportPdf = (address: string, planId: number, token: string): Promise<string> =>
  within({ timeoutMs: TIMEOUT_MS }, async (signal) => {
    const answer = await fetch(address, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      // This service takes the token in the body.
      body: JSON.stringify({ planId, request: token }),
      signal,
    });
    if (answer.status !== 200) throw new Error(`The server answered with status ${answer.status}`);
    const bytes = new Uint8Array(await answer.arrayBuffer());
    return storeFile(`prints/Plan-${planId}.pdf`, bytes);
  });
