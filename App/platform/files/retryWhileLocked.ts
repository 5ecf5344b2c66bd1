const MAX_TRIES = 30;
const RETRY_DELAY_MS = 100;

/**
 * Repeats `work` until it succeeds, for up to 3 seconds by default. After the app has closed a file or database, the
 * browser may keep it locked for a moment.
 */
export async function retryWhileLocked<Done>(
  work: () => Promise<Done>,
  tries = MAX_TRIES,
): Promise<Done> {
  try {
    return await work();
  } catch (error) {
    if (tries === 1) throw error;
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
    return retryWhileLocked(work, tries - 1);
  }
}
