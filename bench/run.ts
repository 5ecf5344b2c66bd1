// Runs the benchmarks: `npm run bench` for all, or `npm run bench -- start` for the files with "start" in their name.
// Compare only numbers from the same run, because the computer's speed affects them all.
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium } from '@playwright/test';
import { type Sandbox, startSandbox } from '../sandbox/server.ts';
import { needBrowser } from '../scripts/browser.ts';
import { buildWhenChanged } from '../scripts/build.ts';

/** The parameter of `measure`, which each file `X.bench.ts` exports. */
export type Tools = { browser: Browser; executablePath: string; sandbox: Sandbox; folder: string };
export type Result = { what: string; value: number; unit: string; atMost: number };

if (import.meta.main) {
  const executablePath = buildWhenChanged() && needBrowser();
  if (!executablePath) process.exit(1);
  const folder = mkdtempSync(join(tmpdir(), 'tiro-bench-'));
  const browser = await chromium.launch({ executablePath });
  const sandbox = await startSandbox({ folder: join(folder, 'sandbox'), dist: 'dist' });
  const word = process.argv[2] ?? '';
  const files = readdirSync('bench').filter(
    (name) => name.includes(word) && name.endsWith('.bench.ts'),
  );
  let good = true;
  for (const file of files) {
    const { measure }: { measure: (tools: Tools) => Promise<Result[]> } = await import(`./${file}`);
    for (const { what, value, unit, atMost } of await measure({
      browser,
      executablePath,
      sandbox,
      folder,
    })) {
      const kept = value <= atMost;
      good &&= kept;
      console.log(`${kept ? '✓' : '✗'} ${what}: ${value.toFixed(2)} ${unit} (at most ${atMost})`);
    }
  }
  await browser.close();
  await sandbox.close();
  rmSync(folder, { recursive: true });
  process.exit(good ? 0 : 1);
}
