/** In milliseconds; after each failure twice as long. */
const AGAIN = 5000;

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** Whether there is nothing newer to keep, or all of its files have come. */
async function install() {
  const registration = await navigator.serviceWorker.register('/sw.js');
  if (registration.active) await registration.update().catch(() => {});
  const { installing } = registration;
  if (!installing) return true;
  return new Promise<boolean>((tell) => {
    installing.addEventListener('statechange', () => tell(installing.state !== 'redundant'));
  });
}

/** Keeps the app for starts without a network. Call it after the first page has loaded: it fetches all files of the build. */
export async function keepApp() {
  if (__DEV__ || !navigator.serviceWorker) return;
  // The line may break before all is there, and nobody loads the page again just for that.
  for (let wait = AGAIN; !(await install().catch(() => false)); wait *= 2) await pause(wait);
}
