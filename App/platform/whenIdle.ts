/** For work that can wait until nothing moves on the screen, but not for ever. */
export const whenIdle = (latestMs: number) =>
  new Promise<void>((resolve) => {
    // Not every browser tells when it is idle.
    if ('requestIdleCallback' in globalThis)
      requestIdleCallback(() => resolve(), { timeout: latestMs });
    else setTimeout(resolve);
  });
