import type { CDPSession, Page } from '@playwright/test';

/** So many milliseconds `work` takes on a quick machine while nothing else runs there. */
const QUICK = 13;

function work() {
  const times = Array.from({ length: 9 }, () => {
    const began = performance.now();
    const things = Array.from({ length: 20_000 }, (_, at) => ({
      at: (at * 7919) % 20_011,
      name: `Thing ${at}`,
    }));
    things.sort((one, other) => one.at - other.at);
    JSON.parse(JSON.stringify(things));
    return performance.now() - began;
  });
  return times.sort((one, other) => one - other)[4] ?? Number.NaN;
}

/** How much longer everything takes now than on a quick machine: a shared one changes from minute to minute. */
export const slowness = async (page: Page) => (await page.evaluate(work)) / QUICK;

/** Makes the page as slow as on a cheap phone, whatever the machine. */
export async function likePhone(page: Page, tools: CDPSession) {
  await tools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  const rate = Math.max(1, 4 / (await slowness(page)));
  await tools.send('Emulation.setCPUThrottlingRate', { rate });
}
