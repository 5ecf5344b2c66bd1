/** Not needed in a browser, where the service worker updates the app. */
export function watchForUpdates(_onError: (error: unknown) => void) {}
