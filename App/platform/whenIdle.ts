/** Waits until the app is idle, so that the work after it doesn't disturb an animation. Waits at most `latestMs`. */
export const whenIdle = (latestMs: number) =>
  new Promise<void>((resolve) => {
    // Safari has no `requestIdleCallback`.
    if ('requestIdleCallback' in globalThis)
      requestIdleCallback(() => resolve(), { timeout: latestMs });
    else setTimeout(resolve);
  });
