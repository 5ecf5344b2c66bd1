/** Not needed in a browser, where the service worker updates the app. */
export function watchForUpdates(_failed: (error: unknown) => void) {}
