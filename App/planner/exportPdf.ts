import { fetchPrint } from '../services/fetchPrint';
import { within } from '../services/request';

/** The server draws the whole plan with its pictures. */
const TIMEOUT_MS = 180_000;

/** Answers where the document lies on this device. */
export const exportPdf = (address: string, planId: number, token: string): Promise<string> =>
  within({ timeoutMs: TIMEOUT_MS }, (signal) =>
    fetchPrint(address, { planId }, token, `prints/Plan-${planId}.pdf`, signal),
  );
