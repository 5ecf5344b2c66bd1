import type { Page } from '@playwright/test';
import type { Le } from '../App/storage/records.ts';
import { PASSWORD } from '../sandbox/sample/people.ts';
import type { Result, Tools } from './run.ts';

const LESSONS = 5000;
/** Points at a time: a quick finger. */
const STEP = 1500;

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

/** The service's pages, from a library that no sandbox holds. */
export async function fillLibrary(page: Page) {
  await page.route('**/GetLEsNotConnectedToCategory/**', (route) => {
    const [, offset, size] = /(\d+)\/(\d+)\/$/.exec(route.request().url()) ?? [];
    const first = Number(offset);
    const count = Math.max(0, Math.min(Number(size), LESSONS - first));
    return route.fulfill({ json: Array.from({ length: count }, (_, at) => lesson(first + at)) });
  });
}

/** Milliseconds from the end of the reply to the first card on the screen. */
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
const firstCard = (page: Page) =>
  page.evaluate(async () => {
    const shown: number = await Reflect.get(window, 'shown');
    const reply = performance
      .getEntriesByType('resource')
      .find(({ name }) => name.includes('GetLEsNotConnectedToCategory'));
    return shown - (reply instanceof PerformanceResourceTiming ? reply.responseEnd : Number.NaN);
  });

/** The longest time between two frames while the list is scrolled to an end. */
async function scroll(page: Page, step: number, isThere: () => Promise<boolean>) {
  await page.evaluate(() => {
    const frames = { longest: 0, isOn: true };
    let last = performance.now();
    const next = (now: number) => {
      frames.longest = Math.max(frames.longest, now - last);
      last = now;
      if (frames.isOn) requestAnimationFrame(next);
    };
    requestAnimationFrame(next);
    Object.assign(window, { frames });
  });
  await page.mouse.move(200, 500);
  while (!(await isThere())) for (let at = 0; at < 10; at += 1) await page.mouse.wheel(0, step);
  return page.evaluate(() => {
    const frames: { longest: number; isOn: boolean } = Reflect.get(window, 'frames');
    frames.isOn = false;
    return frames.longest;
  });
}

export async function measure({ browser, sandbox }: Tools): Promise<Result[]> {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  await fillLibrary(page);
  await page.addInitScript(watchFirstCard);
  await page.goto(sandbox.origin);
  await page.getByLabel('usernameTxt').fill('clara@maple.example');
  await page.getByLabel('passwordTxt').fill(PASSWORD);
  await page.getByLabel('loginBtn').click();
  const first = await firstCard(page);

  const last = page.getByText(`Lesson ${LESSONS - 1} `);
  const top = page.getByText('Lesson 0 ');
  const loading = await scroll(page, STEP, async () => (await last.count()) > 0);
  const back = await scroll(page, -STEP, async () => (await top.count()) > 0);
  await page.close();
  return [
    { what: 'First card after the reply', value: first, unit: 'ms', atMost: 200 },
    { what: `Longest frame while ${LESSONS} lessons load`, value: loading, unit: 'ms', atMost: 50 },
    { what: `Longest frame while ${LESSONS} lessons pass`, value: back, unit: 'ms', atMost: 50 },
  ];
}
