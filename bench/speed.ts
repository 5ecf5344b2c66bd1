import type { CDPSession, Page } from '@playwright/test';

/** Time that `runSampleTask` takes on a fast computer without other running programs. */
const FAST_COMPUTER_MS = 13;

function runSampleTask() {
  const times = Array.from({ length: 9 }, () => {
    const startTime = performance.now();
    const sampleItems = Array.from({ length: 20_000 }, (_, index) => ({
      at: (index * 7919) % 20_011,
      name: `Thing ${index}`,
    }));
    sampleItems.sort((one, other) => one.at - other.at);
    JSON.parse(JSON.stringify(sampleItems));
    return performance.now() - startTime;
  });
  return times.sort((one, other) => one - other)[4] ?? Number.NaN;
}

/**
 * Returns how many times slower this computer is at the moment than a fast one. The speed changes with its other tasks.
 */
export const measureSlowness = async (page: Page) =>
  (await page.evaluate(runSampleTask)) / FAST_COMPUTER_MS;

const throttle = (devTools: CDPSession, rate: number) =>
  devTools.send('Emulation.setCPUThrottlingRate', { rate: Math.max(1, rate) });

/**
 * Runs `measure`, and returns the time that it would return on a cheap phone, which is four times slower than a fast
 * computer. The result doesn't depend on how fast or busy this computer is.
 */
export async function measureOnSimulatedPhone(
  page: Page,
  devTools: CDPSession,
  measure: () => Promise<number>,
) {
  const slownessBefore = await measureSlowness(page);
  await throttle(devTools, 4 / slownessBefore);
  const measuredTime = await measure();
  await throttle(devTools, 1);
  return (2 * slownessBefore * measuredTime) / (slownessBefore + (await measureSlowness(page)));
}
