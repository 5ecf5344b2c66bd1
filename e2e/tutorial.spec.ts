import { readdirSync } from 'node:fs';
import { expect, test } from './fixtures';

const FILE_COUNT = readdirSync('App/storage/tutorial/media').length;

test('the tutorial is downloaded only at the first start', async ({ device }) => {
  const requestedUrls: string[] = [];
  const startApp = async () => {
    const page = await device.open();
    page.on('request', (request) => {
      if (request.url().includes('/tutorial/')) requestedUrls.push(request.url());
    });
    await page.goto('/');
    return page;
  };
  const countCachedFiles = (page: Awaited<ReturnType<typeof startApp>>) =>
    page.evaluate(async () => (await (await caches.open('tiro-files')).keys()).length);

  const first = await startApp();
  await expect.poll(() => countCachedFiles(first)).toBe(FILE_COUNT);
  expect(new Set(requestedUrls).size).toBe(FILE_COUNT);
  await first.waitForTimeout(500); // the tutorial's version is saved after its files
  await device.kill();

  requestedUrls.length = 0;
  const second = await startApp();
  await second.waitForTimeout(4000); // another download would have started by then
  expect(await countCachedFiles(second)).toBe(FILE_COUNT);
  expect(requestedUrls).toEqual([]);
});
