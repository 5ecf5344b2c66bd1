// Runs the benchmarks. `npm run bench` runs all, and `npm run bench -- start` the files with "start" in their name.
// Don't compare numbers of different runs, because they depend on how busy the computer is.
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium } from '@playwright/test';
import { type Sandbox, startSandbox } from '../sandbox/server.ts';
import { installBrowsers } from '../scripts/browser.ts';
import { buildWhenChanged } from '../scripts/build.ts';

/** The parameter of the function `measure`, which each `….bench.ts` file exports. */
export type BenchContext = {
  browser: Browser;
  executablePath: string;
  sandbox: Sandbox;
  folder: string;
};
export type Result = { name: string; value: number; unit: string; max: number };

if (import.meta.main) {
  const executablePath = buildWhenChanged() && installBrowsers();
  if (!executablePath) process.exit(1);
  const folder = mkdtempSync(join(tmpdir(), 'tiro-bench-'));
  const browser = await chromium.launch({ executablePath });
  const sandbox = await startSandbox({ folder: join(folder, 'sandbox'), dist: 'dist' });
  const filter = process.argv[2] ?? '';
  const files = readdirSync('bench').filter(
    (name) => name.includes(filter) && name.endsWith('.bench.ts'),
  );
  let allWithinLimit = true;
  for (const file of files) {
    const { measure }: { measure: (tools: BenchContext) => Promise<Result[]> } = await import(
      `./${file}`
    );
    for (const { name, value, unit, max } of await measure({
      browser,
      executablePath,
      sandbox,
      folder,
    })) {
      const isWithinLimit = value <= max;
      allWithinLimit &&= isWithinLimit;
      console.log(
        `${isWithinLimit ? '✓' : '✗'} ${name}: ${value.toFixed(2)} ${unit} (at most ${max})`,
      );
    }
  }
  await browser.close();
  await sandbox.close();
  rmSync(folder, { recursive: true });
  process.exit(allWithinLimit ? 0 : 1);
}
