import type { Browser, Page } from '@playwright/test';
import { AMIRA_ID, DANIEL_ID, MATEO_ID, PASSWORD } from '../sandbox/sample/people.ts';
import type { BenchContext, Result } from './run.ts';
import { measureLongestTask } from './tasks.ts';

const ENTRY_COUNT = 1000;
/** Simulates a fast scroll: the list moves by this distance every `SCROLL_PAUSE_MS`. */
const SCROLL_STEP_PX = 400;
const SCROLL_PAUSE_MS = 50;
const REPLY_TEXT = 'I have read it all.';
const SENTENCE = 'The birds come for the seeds of the sunflowers. ';

const createEntry = (kind: string, number: number) => ({
  id: `${kind}-${number}`,
  author: [MATEO_ID, AMIRA_ID, DANIEL_ID][number % 3] ?? MATEO_ID,
  postContent: `${kind} ${number}. ${SENTENCE.repeat(number % 4)}`,
  dateCreated: new Date(Date.now() + (number - ENTRY_COUNT) * 60_000).toISOString(),
  files: [],
});
const createEntries = (kind: string) =>
  Array.from({ length: ENTRY_COUNT }, (_, index) => createEntry(kind, index + 1));

/**
 * Scrolls to the entry with the text `lastText`, and calls `writeReply`. Returns the longest time during which the page
 * was blocked, in ms.
 */
async function readAndReply(
  browser: Browser,
  page: Page,
  {
    lastText,
    scrollStep,
    writeReply,
  }: { lastText: string; scrollStep: number; writeReply: () => Promise<void> },
) {
  const lastEntry = page.getByText(lastText).filter({ visible: true });
  await page.waitForTimeout(2000);
  await page.mouse.move(200, 400);
  return measureLongestTask(browser, page, async () => {
    while (!(await lastEntry.count())) {
      for (let step = 0; step < 20; step += 1) {
        await page.mouse.wheel(0, scrollStep);
        await page.waitForTimeout(SCROLL_PAUSE_MS);
      }
    }
    await writeReply();
    await page.getByText(REPLY_TEXT).filter({ visible: true }).waitFor();
  });
}

export async function measure({ browser, sandbox }: BenchContext): Promise<Result[]> {
  const { forum, chats } = sandbox.state();
  const topic = forum.topics.find(({ name }) => name === 'What to plant in June?');
  const comments = createEntries('Comment').map((post) => ({ ...post, topic: topic?.id ?? '' }));
  forum.posts.push(...comments);
  const club = chats.find(({ name }) => name === 'Garden Club');
  const messagesBefore = club?.messages ?? [];
  if (club) club.messages = createEntries('Message');

  const page = await browser.newPage({
    baseURL: sandbox.origin,
    viewport: { width: 390, height: 844 },
  });
  await page.goto('/');
  await page.getByLabel('usernameTxt').fill('mateo@maple.example');
  await page.getByLabel('passwordTxt').fill(PASSWORD);
  await page.getByLabel('loginBtn').click();
  for (const name of ['Menu', 'Tools', 'Connect']) {
    await page.getByRole('button', { name, exact: true }).click();
  }
  await page.getByRole('button', { name: 'What to plant in June?' }).click();
  await page.getByText('Comment 1.').waitFor();
  const topicMs = await readAndReply(browser, page, {
    lastText: `Comment ${ENTRY_COUNT}.`,
    scrollStep: SCROLL_STEP_PX,
    writeReply: async () => {
      await page.getByRole('button', { name: 'Comment', exact: true }).click();
      await page
        .getByPlaceholder('Type your comment here')
        .pressSequentially(REPLY_TEXT, { delay: 60 });
      await page.getByRole('button', { name: 'Post', exact: true }).click();
      await page.getByText('Post Created.').waitFor();
    },
  });
  await page.goBack();
  await page.getByRole('tab', { name: /Message/ }).click();
  await page.getByText('Garden Club', { exact: true }).filter({ visible: true }).click();
  const chatMs = await readAndReply(browser, page, {
    lastText: 'Message 1.',
    scrollStep: -SCROLL_STEP_PX,
    writeReply: async () => {
      await page
        .getByPlaceholder('Write something...')
        .pressSequentially(REPLY_TEXT, { delay: 60 });
      await page.getByRole('button', { name: 'Send', exact: true }).click();
    },
  });
  await page.close();
  forum.posts = forum.posts.filter(({ id }) => !comments.some((comment) => comment.id === id));
  if (club) club.messages = messagesBefore;
  return [
    {
      name: `Longest task while reading ${ENTRY_COUNT} comments and answering`,
      value: topicMs,
      unit: 'ms',
      max: 50,
    },
    {
      name: `Longest task while reading ${ENTRY_COUNT} messages and answering`,
      value: chatMs,
      unit: 'ms',
      max: 50,
    },
  ];
}
