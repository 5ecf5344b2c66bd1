import { downloadPdf } from '../services/downloadPdf';
import { withTimeoutAndRetry } from '../services/request';

/** Long, because the server has to render the whole plan with its images. */
const TIMEOUT_MS = 180_000;

/** Returns the local path of the downloaded PDF. Throws if the export fails. */
export const exportPdf = (url: string, planId: number, token: string): Promise<string> =>
  withTimeoutAndRetry({ timeoutMs: TIMEOUT_MS }, (signal) =>
    downloadPdf(url, { planId }, token, `prints/Plan-${planId}.pdf`, signal),
  );
