/** Waits until the app is idle, but at most `timeoutMs`. Call it before slow work that would disturb an animation. */
export const whenIdle = (timeoutMs: number) =>
  new Promise<void>((resolve) => {
    // Safari has no `requestIdleCallback`, so only the work that is already queued is done first.
    if ('requestIdleCallback' in globalThis)
      requestIdleCallback(() => resolve(), { timeout: timeoutMs });
    else setTimeout(resolve);
  });
