/** The delay before the first retry. It doubles after each failure. */
const RETRY_DELAY_MS = 5000;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Resolves to true when the service worker has cached all files of the newest version, and to false if that failed. */
async function cacheNewestVersion() {
  const registration = await navigator.serviceWorker.register('/sw.js');
  if (registration.active) await registration.update().catch(() => {});
  const { installing } = registration;
  if (!installing) return true;
  return new Promise<boolean>((resolve) => {
    installing.addEventListener('statechange', () => resolve(installing.state !== 'redundant'));
  });
}

/** Caches the app for offline starts. Call it after the first page has loaded, because it downloads the whole app. */
export async function cacheApp() {
  if (__DEV__ || !navigator.serviceWorker) return;
  // Tries again until all files are cached, because the connection may break during the download.
  for (let delayMs = RETRY_DELAY_MS; !(await cacheNewestVersion().catch(() => false)); delayMs *= 2)
    await pause(delayMs);
}
