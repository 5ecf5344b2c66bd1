import { join } from 'node:path';
import { startSandbox } from '../sandbox/server.ts';
import { exportDatabasePage } from './database/build.ts';
import type { Result, Tools } from './run.ts';

export async function measure({ browser, folder }: Tools): Promise<Result[]> {
  const dist = join(folder, 'database');
  exportDatabasePage(dist);
  const server = await startSandbox({ folder: join(folder, 'database-sandbox'), dist });
  const page = await browser.newPage();
  await page.goto(server.origin);
  await page.evaluate(() => window.page.Database.openDatabase());
  const results = [
    {
      what: 'Single upserts against the bare engine',
      value: await page.evaluate(() => window.page.upserts()),
      unit: 'times',
      atMost: 1.5,
    },
    {
      what: 'A list of 10,000 rows against the engine’s own read',
      value: await page.evaluate(() => window.page.list()),
      unit: 'times',
      atMost: 2,
    },
    {
      what: 'A lesson of 5 MB read',
      value: await page.evaluate(() => window.page.lesson()),
      unit: 'ms',
      atMost: 100,
    },
  ];
  await page.close();
  await server.close();
  return results;
}
