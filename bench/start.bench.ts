import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Browser } from '@playwright/test';
import { startSandbox } from '../sandbox/server.ts';
import { runTool } from '../scripts/build.ts';
import { median } from './median.ts';
import { MIN_LOGO_MS } from './minLogoTime.ts';
import type { BenchContext, Result } from './run.ts';

const ROUNDS = 7;

/** Opens a page without a cache, and returns the seconds until it shows `text`. */
async function measureFirstVisit(browser: Browser, address: string, text: string) {
  const page = await browser.newPage();
  // The time is measured within the page, because sending a message to this process may take longer than the page
  // needs.
  await page.addInitScript((expected) => {
    const checkText = () => {
      if (document.body?.innerText.includes(expected)) performance.mark('shown');
      else requestAnimationFrame(checkText);
    };
    checkText();
  }, text);
  await page.goto(address);
  const shown = await page.waitForFunction(
    () => performance.getEntriesByName('shown')[0]?.startTime,
  );
  const ms = Number(await shown.jsonValue());
  await page.close();
  return ms / 1000;
}

/** Returns the size of the files in KB when they are gzipped, as servers send them. */
const gzippedSize = (dist: string, paths: string[]) =>
  paths
    .map((path) => gzipSync(readFileSync(join(dist, path))).length / 1000)
    .reduce((sum, size) => sum + size, 0);

const findScripts = (dist: string) => {
  const page = readFileSync(join(dist, 'index.html'), 'utf8');
  return [...page.matchAll(/<script src="([^"]+)"/g)].map(([, path = '']) => path);
};

/** Returns the database's files: SQLite's WebAssembly, and a script that the page and the database's worker load. */
const findDatabaseFiles = (dist: string) =>
  readdirSync(dist, { recursive: true, encoding: 'utf8' }).filter((path) =>
    /\/(engine-[0-9a-f]+\.js|sqlite3\.[0-9a-f]+\.wasm)$/.test(path),
  );

export async function measure({ browser, sandbox, folder }: BenchContext): Promise<Result[]> {
  const dist = join(folder, 'empty');
  // Expo only accepts the folder as the last argument.
  runTool('expo', ['export', '--platform', 'web', '--output-dir', dist, 'bench/empty']);
  const emptyPage = await startSandbox({ folder: join(folder, 'empty-sandbox'), dist });
  const times: { app: number; empty: number }[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    times.push({
      app: await measureFirstVisit(browser, sandbox.origin, 'Login'),
      empty: await measureFirstVisit(browser, emptyPage.origin, 'Empty'),
    });
  }
  await emptyPage.close();
  const extraSeconds = median(times.map((time) => time.app - MIN_LOGO_MS / 1000 - time.empty));
  return [
    {
      name: 'Scripts of the first page',
      value: gzippedSize('dist', findScripts('dist')),
      unit: 'KB gzipped',
      max: 320,
    },
    {
      name: 'Scripts of the database, loaded after the first page',
      value: gzippedSize('dist', findDatabaseFiles('dist')),
      unit: 'KB gzipped',
      max: 600,
    },
    {
      name: 'Additional time for the sign-in page, compared with an empty page',
      value: extraSeconds,
      unit: 's',
      max: 0.5,
    },
  ];
}
