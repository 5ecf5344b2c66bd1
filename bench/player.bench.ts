import type { Browser, Page } from '@playwright/test';
import { createLesson, openQuestion, textStep } from '../sandbox/sample/lessonBuilder.ts';
import { lessons } from '../sandbox/sample/lessons.ts';
import { MAPLE_HUB_ID } from '../sandbox/sample/library.ts';
import { PASSWORD } from '../sandbox/sample/people.ts';
import { median } from './median.ts';
import type { BenchContext, Result } from './run.ts';
import { measureLongestTask } from './tasks.ts';

const LESSON_ID = 910;
const LESSON_NAME = 'A lesson as thick as a book';
const LESSON_BYTES = 5_000_000;
const QUESTION_COUNT = 500;
const ROUNDS = 5;
const TEXT = 'Every word of this answer has to appear at once. ';

/** Creates a lesson of 5 MB. The first pin has 500 questions on one page, and the other pins have long texts. */
function createLongLesson() {
  const longText = textStep(
    `A long text. ${'Nobody reads all of it, but it must be there. '.repeat(2000)}`,
  );
  const textCount = Math.ceil(LESSON_BYTES / JSON.stringify(longText).length);
  const act = Array.from({ length: QUESTION_COUNT }, (_, index) =>
    openQuestion(`Question ${index + 1}`, 'Anything.'),
  );
  const chapters = Array.from({ length: 10 }, (_, index) => ({
    name: `Chapter ${index + 2}`,
    position: [0.2, index / 12] as [number, number],
    learn: Array.from({ length: textCount / 10 }, () => longText),
  }));
  const points = [
    { name: 'Chapter 1', position: [0.5, 0.9] as [number, number], act },
    ...chapters,
  ];
  const about = { Name: LESSON_NAME, CoverImagePath: 'le/leaf.png' };
  return createLesson(LESSON_ID, about, [{ image: 'le/garden-map.png', points }]);
}

const card = (page: Page) => page.getByRole('button', { name: new RegExp(`^${LESSON_NAME}`) });

/** Returns the seconds from the press on the lesson until its first pin is rendered. */
const measureOpening = (page: Page) =>
  card(page).evaluate(async (button: HTMLElement) => {
    const start = performance.now();
    button.click();
    while (!document.querySelector('[aria-label^="1Pin"]')) {
      await new Promise((drawn) => requestAnimationFrame(drawn));
    }
    return (performance.now() - start) / 1000;
  });

/** Returns the seconds from the press on the phase until its last question is rendered. */
async function measurePhase(page: Page) {
  await page.getByLabel(/^1Pin/).click();
  return page
    .getByRole('tab', { name: 'Action' })
    .evaluate(async (tab: HTMLElement, lastQuestion) => {
      const start = performance.now();
      tab.click();
      while (!document.body.textContent?.includes(lastQuestion))
        await new Promise(requestAnimationFrame);
      return (performance.now() - start) / 1000;
    }, `Question ${QUESTION_COUNT}`);
}

/** Returns the longest delay until a typed letter appears, in ms. Meanwhile, the app also saves the draft. */
async function measureTyping(browser: Browser, page: Page) {
  await page.waitForTimeout(1000);
  await page.getByLabel('answerInput').first().focus();
  return measureLongestTask(browser, page, async () => {
    await page.keyboard.type(TEXT, { delay: 60 });
    await page.waitForTimeout(1500);
  });
}

export async function measure({ browser, sandbox }: BenchContext): Promise<Result[]> {
  lessons.set(LESSON_ID, createLongLesson());
  const hub = sandbox.state().hubs.find(({ Id }) => Id === MAPLE_HUB_ID);
  hub?.lessons.push({ Id: LESSON_ID, LeId: LESSON_ID, IsAllowedLateSubmission: true });

  const page = await browser.newPage({ baseURL: sandbox.origin });
  await page.goto('/');
  await page.getByLabel('usernameTxt').fill('mateo@maple.example');
  await page.getByLabel('passwordTxt').fill(PASSWORD);
  await page.getByLabel('loginBtn').click();
  await card(page).press('ArrowLeft');
  await page.getByRole('button', { name: 'Download', exact: true }).press('Enter');
  await page.getByText('Learning experience downloaded.').waitFor({ timeout: 60_000 });
  // Wait until the service worker has cached the app.
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined));

  sandbox.fail({ path: '.', kind: 'none' });
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.reload();
    await card(page).waitFor();
    await page.waitForTimeout(1000);
    times.push(await measureOpening(page));
  }
  const phaseSeconds = await measurePhase(page);
  const typingMs = await measureTyping(browser, page);
  sandbox.heal();
  await page.close();
  lessons.delete(LESSON_ID);
  return [
    { name: 'A lesson of 5 MB opens from the device', value: median(times), unit: 's', max: 1 },
    {
      name: `${QUESTION_COUNT} questions on one page are rendered`,
      value: phaseSeconds,
      unit: 's',
      max: 1,
    },
    {
      name: `Longest task while typing among ${QUESTION_COUNT} questions`,
      value: typingMs,
      unit: 'ms',
      max: 30,
    },
  ];
}
