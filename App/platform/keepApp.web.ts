/** Keeps the app for starts without a network. Call it after the first page has loaded: it fetches all files of the build. */
export async function keepApp() {
  if (__DEV__ || !navigator.serviceWorker) return;
  const registration = await navigator.serviceWorker.register('/sw.js');
  await registration.update().catch(() => {}); // no server now: the kept version goes on
}
