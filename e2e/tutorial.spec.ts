import { readdirSync } from 'node:fs';
import { expect, test } from './journey';

const files = readdirSync('App/storage/tutorial/media').length;

test('the tutorial is downloaded at the first start, and not again at the second', async ({
  device,
}) => {
  const fetched: string[] = [];
  const start = async () => {
    const page = await device.open();
    page.on('request', (request) => {
      if (request.url().includes('/tutorial/')) fetched.push(request.url());
    });
    await page.goto('/');
    return page;
  };
  const kept = (page: Awaited<ReturnType<typeof start>>) =>
    page.evaluate(async () => (await (await caches.open('tiro-files')).keys()).length);

  const first = await start();
  await expect.poll(() => kept(first)).toBe(files);
  expect(new Set(fetched).size).toBe(files);
  await first.waitForTimeout(500); // the tutorial's version is saved after its files
  await device.kill();

  fetched.length = 0;
  const second = await start();
  await second.waitForTimeout(4000); // another download would have started by then
  expect(await kept(second)).toBe(files);
  expect(fetched).toEqual([]);
});
