import type { Page } from '@playwright/test';
import type { Le } from '../App/storage/records.ts';
import { PASSWORD } from '../sandbox/sample/people.ts';
import { median } from './median.ts';
import type { BenchContext, Result } from './run.ts';
import { measureSlowness } from './speed.ts';

const LESSON_COUNT = 5000;
/** Simulates a fast scroll: the list moves by this distance in each frame. */
const SCROLL_STEP_POINTS = 100;
const ROUNDS = 5;

const createLessonSummary = (number: number): Partial<Le> => ({
  Id: 0,
  LeId: 10_000 + number,
  SessionId: 0,
  Name: `Lesson ${number} about ${number % 3 ? 'rain' : 'the long way of a river from its spring to the sea'}`,
  SubjectName: 'Science',
  GradeName: `Grade ${number % 9}`,
  TimeRequired: 45,
  CoverImagePath: 'le/water.png',
});

/** Replaces the sandbox's replies to requests for lessons, because the sandbox has far fewer lessons. */
async function fillLibrary(page: Page) {
  await page.route('**/GetLEsNotConnectedToCategory/**', (route) => {
    const [, offset, size] = /(\d+)\/(\d+)\/$/.exec(route.request().url()) ?? [];
    const first = Number(offset);
    const count = Math.max(0, Math.min(Number(size), LESSON_COUNT - first));
    return route.fulfill({
      json: Array.from({ length: count }, (_, index) => createLessonSummary(first + index)),
    });
  });
}

/** Runs in the page. Sets `window.shown` to a promise of the time at which the first lesson card is on the screen. */
const watchFirstCard = () => {
  const shown = new Promise<number>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector('[aria-label$="LE"]')) return;
      observer.disconnect();
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now())));
    });
    observer.observe(document, { subtree: true, childList: true });
  });
  Object.assign(window, { shown });
};
/** Returns the time from the end of the server's reply until the first lesson card is on the screen, in ms. */
const measureFirstCard = (page: Page) =>
  page.evaluate(async () => {
    const shown: number = await Reflect.get(window, 'shown');
    const reply = performance
      .getEntriesByType('resource')
      .find(({ name }) => name.includes('GetLEsNotConnectedToCategory'));
    return shown - (reply instanceof PerformanceResourceTiming ? reply.responseEnd : Number.NaN);
  });

type Scroll = { step: number; frames: number };

/** Returns the longest time between two frames, in ms, while the list scrolls by `step` points per frame. */
const measureLongestFrame = (page: Page, scroll: Scroll) =>
  page.evaluate(async ({ step, frames }) => {
    let list = document.querySelector('[aria-label$="LE"]');
    while (list && list.scrollHeight < 2 * list.clientHeight) list = list.parentElement;
    const startPosition = list?.scrollTop;
    let lastFrameTime = performance.now();
    let longest = 0;
    for (let frame = 0; list && frame < frames; frame += 1) {
      list.scrollTop += step;
      const now = await new Promise(requestAnimationFrame);
      longest = Math.max(longest, now - lastFrameTime);
      lastFrameTime = now;
    }
    return list?.scrollTop === startPosition ? Number.NaN : longest;
  }, scroll);

/** Returns the median of several measurements, because another program may delay a frame. */
async function measureMedianFrame(page: Page, scroll: Scroll) {
  const rounds: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1)
    rounds.push(await measureLongestFrame(page, scroll));
  return median(rounds);
}

/** Signs in on a new device, and waits for the first lesson card. `firstCardMs` is the time on a fast computer. */
async function openLibrary({ browser, sandbox }: BenchContext) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  await fillLibrary(page);
  await page.addInitScript(watchFirstCard);
  await page.goto(sandbox.origin);
  await page.getByLabel('usernameTxt').fill('clara@maple.example');
  await page.getByLabel('passwordTxt').fill(PASSWORD);
  await page.getByLabel('loginBtn').click();
  const first = await measureFirstCard(page);
  return { page, firstCardMs: first / (await measureSlowness(page)) };
}

export async function measure(context: BenchContext): Promise<Result[]> {
  const firstCardTimes: number[] = [];
  for (let round = 1; round < ROUNDS; round += 1) {
    const { page, firstCardMs } = await openLibrary(context);
    firstCardTimes.push(firstCardMs);
    await page.close();
  }
  const { page, firstCardMs } = await openLibrary(context);
  firstCardTimes.push(firstCardMs);

  // Scrolling down also loads more lessons.
  const frameWhileLoading = await measureMedianFrame(page, {
    step: SCROLL_STEP_POINTS,
    frames: 150,
  });
  await page.mouse.move(200, 500);
  const last = page.getByText(`Lesson ${LESSON_COUNT - 1} `);
  while ((await last.count()) === 0) await page.mouse.wheel(0, 20_000);
  const frameInWholeList = await measureMedianFrame(page, {
    step: -SCROLL_STEP_POINTS,
    frames: 150,
  });
  await page.close();
  return [
    {
      name: 'Time from the reply to the first lesson card',
      value: median(firstCardTimes),
      unit: 'ms',
      max: 200,
    },
    {
      name: 'Longest frame while more lessons load',
      value: frameWhileLoading,
      unit: 'ms',
      max: 50,
    },
    {
      name: `Longest frame among ${LESSON_COUNT} lessons`,
      value: frameInWholeList,
      unit: 'ms',
      max: 50,
    },
  ];
}
