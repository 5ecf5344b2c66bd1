import { join } from 'node:path';
import { startSandbox } from '../sandbox/server.ts';
import { exportDatabasePage } from './database/build.ts';
import type { BenchContext, Result } from './run.ts';

export async function measure({ browser, folder }: BenchContext): Promise<Result[]> {
  const dist = join(folder, 'database');
  exportDatabasePage(dist);
  const server = await startSandbox({ folder: join(folder, 'database-sandbox'), dist });
  const page = await browser.newPage();
  await page.goto(server.origin);
  await page.evaluate(() => window.page.Database.openDatabase());
  const results = [
    {
      name: 'Single upserts compared with SQLite alone',
      value: await page.evaluate(() => window.page.measureUpserts()),
      unit: 'times',
      max: 1.5,
    },
    {
      name: 'A list of 10,000 rows compared with SQLite alone',
      value: await page.evaluate(() => window.page.measureSortedQuery()),
      unit: 'times',
      max: 2,
    },
    {
      name: 'A lesson of 5 MB read',
      value: await page.evaluate(() => window.page.measureLessonLoading()),
      unit: 'ms',
      max: 100,
    },
  ];
  await page.close();
  await server.close();
  return results;
}
