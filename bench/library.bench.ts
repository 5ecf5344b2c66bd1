import type { Page } from '@playwright/test';
import type { Le } from '../App/storage/records.ts';
import { PASSWORD } from '../sandbox/sample/people.ts';
import { median } from './median.ts';
import type { BenchContext, Result } from './run.ts';
import { measureSlowness } from './speed.ts';

const LESSONS = 5000;
/** Speed of a fast scroll, in points per frame. */
const SCROLL_STEP = 100;
const ROUNDS = 5;

const lesson = (at: number): Partial<Le> => ({
  Id: 0,
  LeId: 10_000 + at,
  SessionId: 0,
  Name: `Lesson ${at} about ${at % 3 ? 'rain' : 'the long way of a river from its spring to the sea'}`,
  SubjectName: 'Science',
  GradeName: `Grade ${at % 9}`,
  TimeRequired: 45,
  CoverImagePath: 'le/water.png',
});

/** Replies to the requests for lessons in place of the sandbox, whose library is much smaller. */
async function fillLibrary(page: Page) {
  await page.route('**/GetLEsNotConnectedToCategory/**', (route) => {
    const [, offset, size] = /(\d+)\/(\d+)\/$/.exec(route.request().url()) ?? [];
    const first = Number(offset);
    const count = Math.max(0, Math.min(Number(size), LESSONS - first));
    return route.fulfill({
      json: Array.from({ length: count }, (_, index) => lesson(first + index)),
    });
  });
}

/** Runs in the page: `window.shown` resolves to the time at which the first card is on the screen. */
const watchFirstCard = () => {
  const shown = new Promise<number>((resolve) => {
    const watcher = new MutationObserver(() => {
      if (!document.querySelector('[aria-label$="LE"]')) return;
      watcher.disconnect();
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now())));
    });
    watcher.observe(document, { subtree: true, childList: true });
  });
  Object.assign(window, { shown });
};
/** Returns the milliseconds from the end of the server's reply to the first card on the screen. */
const measureFirstCard = (page: Page) =>
  page.evaluate(async () => {
    const shown: number = await Reflect.get(window, 'shown');
    const reply = performance
      .getEntriesByType('resource')
      .find(({ name }) => name.includes('GetLEsNotConnectedToCategory'));
    return shown - (reply instanceof PerformanceResourceTiming ? reply.responseEnd : Number.NaN);
  });

type Scroll = { step: number; frames: number };

/** Returns the longest time between two frames in ms, while the list scrolls by `step` points per frame. */
const measureLongestFrame = (page: Page, scroll: Scroll) =>
  page.evaluate(async ({ step, frames }) => {
    let list = document.querySelector('[aria-label$="LE"]');
    while (list && list.scrollHeight < 2 * list.clientHeight) list = list.parentElement;
    const from = list?.scrollTop;
    let last = performance.now();
    let longest = 0;
    for (let frame = 0; list && frame < frames; frame += 1) {
      list.scrollTop += step;
      const now = await new Promise(requestAnimationFrame);
      longest = Math.max(longest, now - last);
      last = now;
    }
    return list?.scrollTop === from ? Number.NaN : longest;
  }, scroll);

/** Returns the median of several rounds: sometimes another program delays a frame. */
async function measureMedianFrame(page: Page, scroll: Scroll) {
  const rounds: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1)
    rounds.push(await measureLongestFrame(page, scroll));
  return median(rounds);
}

/** Signs in on a new device, and waits for the first card. Its time is corrected by the speed of the computer. */
async function openLibrary({ browser, sandbox }: BenchContext) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  await fillLibrary(page);
  await page.addInitScript(watchFirstCard);
  await page.goto(sandbox.origin);
  await page.getByLabel('usernameTxt').fill('clara@maple.example');
  await page.getByLabel('passwordTxt').fill(PASSWORD);
  await page.getByLabel('loginBtn').click();
  const first = await measureFirstCard(page);
  return { page, first: first / (await measureSlowness(page)) };
}

export async function measure(tools: BenchContext): Promise<Result[]> {
  const firsts: number[] = [];
  for (let round = 1; round < ROUNDS; round += 1) {
    const { page, first } = await openLibrary(tools);
    firsts.push(first);
    await page.close();
  }
  const { page, first } = await openLibrary(tools);
  firsts.push(first);

  // Scrolling down loads more lessons.
  const loading = await measureMedianFrame(page, { step: SCROLL_STEP, frames: 150 });
  await page.mouse.move(200, 500);
  const last = page.getByText(`Lesson ${LESSONS - 1} `);
  while ((await last.count()) === 0) await page.mouse.wheel(0, 20_000);
  const whole = await measureMedianFrame(page, { step: -SCROLL_STEP, frames: 150 });
  await page.close();
  return [
    { name: 'First card after the reply', value: median(firsts), unit: 'ms', max: 200 },
    { name: 'Longest frame while more lessons load', value: loading, unit: 'ms', max: 50 },
    { name: `Longest frame among ${LESSONS} lessons`, value: whole, unit: 'ms', max: 50 },
  ];
}
