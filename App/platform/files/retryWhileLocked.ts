const MAX_TRIES = 30;
const RETRY_DELAY_MS = 100;

/**
 * Tries `work` again for up to 3 seconds. The browser may keep a file or database locked for a moment after another
 * page has closed it.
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
