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

const throttle = (tools: CDPSession, rate: number) =>
  tools.send('Emulation.setCPUThrottlingRate', { rate: Math.max(1, rate) });

/** The time that something takes on a cheap phone, whatever the machine and however that changes meanwhile. */
export async function onPhone(page: Page, tools: CDPSession, time: () => Promise<number>) {
  const before = await slowness(page);
  await throttle(tools, 4 / before);
  const taken = await time();
  await throttle(tools, 1);
  return (2 * before * taken) / (before + (await slowness(page)));
}
