// Everything that a change must pass. The last line is "N passed, N failed": it counts the tests, and the other
// checks as one each.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { needBrowser } from './browser.ts';

type Count = { passed: number; failed: number };
const total: Count = { passed: 0, failed: 0 };
const one = (ok: boolean): Count => (ok ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 });

/** Runs a program and shows its output only when it fails. */
async function check(
  name: string,
  command: string[],
  env = {},
  count: (ok: boolean) => Count = one,
) {
  const started = Date.now();
  const [program = '', ...args] = command;
  const child = spawn(program, args, {
    stdio: ['ignore', 'pipe', 'pipe'],
    shell: process.platform === 'win32',
    env: { ...process.env, CI: '1', NO_COLOR: '1', EXPO_NO_TELEMETRY: '1', ...env },
  });
  const output: Buffer[] = [];
  child.stdout.on('data', (part: Buffer) => output.push(part));
  child.stderr.on('data', (part: Buffer) => output.push(part));
  const ok = await new Promise<boolean>((done) => {
    child.on('close', (code) => done(code === 0));
    child.on('error', () => done(false));
  });
  const { passed, failed } = count(ok);
  total.passed += passed;
  total.failed += failed || (ok ? 0 : 1);
  console.log(`${ok ? '✓' : '✗'} ${name}, ${Math.round((Date.now() - started) / 1000)} s`);
  if (!ok) console.log(Buffer.concat(output).toString());
  return ok;
}

const bin = (name: string) => join('node_modules', '.bin', name);
const npm = (script: string) =>
  process.env.npm_execpath
    ? [process.execPath, process.env.npm_execpath, 'run', '-s', script]
    : ['npm', 'run', '-s', script];

const reports = mkdtempSync(join(tmpdir(), 'tiro-'));
/** What the test runners say of themselves; each writes its own fields. */
type Report = {
  numPassedTests?: number;
  numFailedTests?: number;
  stats?: { expected: number; unexpected: number };
};
const counted = (file: string) => (ok: boolean) => {
  if (!existsSync(file)) return one(ok);
  const { numPassedTests, numFailedTests, stats }: Report = JSON.parse(readFileSync(file, 'utf8'));
  return {
    passed: numPassedTests ?? stats?.expected ?? 0,
    failed: numFailedTests ?? stats?.unexpected ?? 0,
  };
};

const unitReport = join(reports, 'unit.json');
const journeyReport = join(reports, 'journeys.json');
const phones = ['export', '--platform', 'android', '--platform', 'ios', '--output-dir'];

await Promise.all([
  check('Android and iOS bundles', [bin('expo'), ...phones, join(reports, 'phones')]),
  (async () => {
    await check('types', npm('typecheck'));
    await check('lint', npm('lint'));
    await check(
      'unit tests',
      [bin('vitest'), 'run', '--reporter=default', '--reporter=json', `--outputFile=${unitReport}`],
      {},
      counted(unitReport),
    );
  })(),
]);
const built = await check('browser build', [
  process.execPath,
  ...process.execArgv,
  'scripts/build.ts',
]);
const browser = built && needBrowser();
if (browser) {
  await check(
    'journeys in the browser',
    [bin('playwright'), 'test', '--reporter=line,json'],
    { CHROMIUM: browser, PLAYWRIGHT_JSON_OUTPUT_FILE: journeyReport },
    counted(journeyReport),
  );
} else {
  console.log('✗ journeys in the browser: not run');
  total.failed += 1;
}
rmSync(reports, { recursive: true, force: true });

console.log(`\n${total.passed} passed, ${total.failed} failed`);
process.exit(total.failed > 0 ? 1 : 0);
