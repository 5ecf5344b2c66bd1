/** The browser's own way: the service worker fetches a new version, which the next start shows. */
export function watchForUpdates(_failed: (error: unknown) => void) {}
