import { expect } from '@playwright/test';
import { openLessonWith } from '../e2e/lessonText.ts';
import { PASSWORD } from '../sandbox/sample/people.ts';
import { median } from './median.ts';
import type { BenchContext, Result } from './run.ts';

const ROUNDS = 5;
const TEXT_LENGTH = 1_000_000;
const PARAGRAPH =
  '<p>The <b>leaf</b> of a <a href="https://x.example/fig">fig</a> &amp; its <i>root</i>.</p>' +
  '<ul><li>green</li><li>wide</li></ul>';

/** Opens a lesson with this text, and returns the seconds until the end of the text is on the screen. */
async function measureOpening({ browser, sandbox }: BenchContext, text: string) {
  const page = await browser.newPage({ baseURL: sandbox.origin });
  await page.goto('/');
  await page.getByLabel('usernameTxt').fill('mateo@maple.example');
  await page.getByLabel('passwordTxt').fill(PASSWORD);
  await page.getByLabel('loginBtn').click();
  await page.getByText('A Letter to the Future').waitFor();
  const start = performance.now();
  await openLessonWith(page, `${text}<h6>The end of the text</h6>`);
  // Find the heading at the end by its element, because finding it by its text would search the whole lesson
  // repeatedly.
  const endHeading = page.locator('h6');
  await endHeading.scrollIntoViewIfNeeded();
  // Scroll again, because the text above gets its final height only now, which moves the heading.
  await endHeading.scrollIntoViewIfNeeded();
  await expect(endHeading).toBeInViewport();
  const seconds = (performance.now() - start) / 1000;
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.close();
  return seconds;
}

export async function measure(context: BenchContext): Promise<Result[]> {
  const text = PARAGRAPH.repeat(TEXT_LENGTH / PARAGRAPH.length);
  const extraSeconds: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    extraSeconds.push(
      (await measureOpening(context, text)) - (await measureOpening(context, PARAGRAPH)),
    );
  }
  return [
    {
      name: 'Additional time for a text of 1 MB, compared with a short one',
      value: median(extraSeconds),
      unit: 's',
      max: 2,
    },
  ];
}
