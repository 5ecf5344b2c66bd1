/** Doubled after each failure. */
const AGAIN = 5000;

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** Resolves to true when the service worker has cached all files of the newest version, and to false if that failed. */
async function install() {
  const registration = await navigator.serviceWorker.register('/sw.js');
  if (registration.active) await registration.update().catch(() => {});
  const { installing } = registration;
  if (!installing) return true;
  return new Promise<boolean>((tell) => {
    installing.addEventListener('statechange', () => tell(installing.state !== 'redundant'));
  });
}

/** Caches the app for offline starts. Call it after the first page has loaded, because it downloads the whole app. */
export async function keepApp() {
  if (__DEV__ || !navigator.serviceWorker) return;
  // Retry without a reload of the page: the connection may break before all files are cached.
  for (let wait = AGAIN; !(await install().catch(() => false)); wait *= 2) await pause(wait);
}
