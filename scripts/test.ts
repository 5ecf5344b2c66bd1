// Runs all tests and checks. The last line is "N passed, N failed". It counts every test; type check, lint and each
// build count as one.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { stripVTControlCharacters } from 'node:util';
import { findBrowser, installBrowsers } from './browser.ts';

type Count = { passed: number; failed: number };
/** `rerunCommand` runs only the failed test. */
type Failure = { title: string; rerunCommand: string; message?: string };
type Outcome = Count & { failures?: Failure[] };

const total: Count = { passed: 0, failed: 0 };
const failures: Failure[] = [];
const reportFolder = mkdtempSync(join(tmpdir(), 'tiro-'));

/**
 * Runs a program and adds its results to `total`. `readOutcome` reads them from the program's report; without it, the
 * program counts as one test. The output is only shown if the program fails without reporting a failed test.
 */
async function runCheck(
  name: string,
  command: string[],
  rerunCommand: string,
  env: Record<string, string | undefined> = {},
  readOutcome?: () => Outcome | undefined,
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
  const outcome = readOutcome?.() ?? { passed: ok ? 1 : 0, failed: ok ? 0 : 1 };
  total.passed += outcome.passed;
  total.failed += outcome.failed || (ok ? 0 : 1);
  console.log(`${ok ? '✓' : '✗'} ${name}, ${Math.round((Date.now() - started) / 1000)} s`);
  if (ok) return true;
  if (outcome.failures?.length) failures.push(...outcome.failures);
  else {
    console.log(Buffer.concat(output).toString());
    failures.push({ title: name, rerunCommand });
  }
  return false;
}

const toolPath = (name: string) => join('node_modules', '.bin', name);
const npmCommand = (script: string) =>
  process.env.npm_execpath
    ? [process.execPath, process.env.npm_execpath, 'run', '-s', script]
    : ['npm', 'run', '-s', script];

/** The fields of the test runners' JSON reports that this script reads. */
type UnitReport = {
  numPassedTests: number;
  numFailedTests: number;
  testResults: {
    name: string;
    message: string;
    assertionResults: { status: string; title: string; failureMessages: string[] }[];
  }[];
};
type Suite = {
  suites?: Suite[];
  specs?: {
    title: string;
    file: string;
    line: number;
    ok: boolean;
    tests: { results: { errors: { message?: string }[] }[] }[];
  }[];
};
type EndToEndReport = { stats: { expected: number; flaky: number; unexpected: number } } & Suite;

const readReport = <Report>(file: string): Report | undefined =>
  existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : undefined;

function readUnitOutcome(): Outcome | undefined {
  const report = readReport<UnitReport>(unitReportFile);
  if (!report) return undefined;
  const found = report.testResults.flatMap(({ name, message, assertionResults }) => {
    const file = relative('', name);
    const failedTests = assertionResults.filter(({ status }) => status === 'failed');
    const rerunCommand = `npm run unit -- ${file}`;
    if (failedTests.length === 0 && message) return [{ title: file, rerunCommand, message }];
    return failedTests.map(({ title, failureMessages }) => ({
      title,
      rerunCommand: `${rerunCommand} -t ${JSON.stringify(title)}`,
      message: failureMessages.join('\n'),
    }));
  });
  return { passed: report.numPassedTests, failed: report.numFailedTests, failures: found };
}

const specsIn = ({ suites = [], specs = [] }: Suite): NonNullable<Suite['specs']> => [
  ...specs,
  ...suites.flatMap(specsIn),
];

function readEndToEndOutcome(): Outcome | undefined {
  const report = readReport<EndToEndReport>(endToEndReportFile);
  if (!report) return undefined;
  const found = specsIn(report)
    .filter(({ ok }) => !ok)
    .map(({ title, file, line, tests }) => ({
      title,
      rerunCommand: `npx playwright test e2e/${file}:${line}`,
      message: tests.at(-1)?.results.at(-1)?.errors[0]?.message,
    }));
  const { expected, flaky, unexpected } = report.stats;
  for (const { title, ok, tests } of specsIn(report))
    if (ok && (tests.at(-1)?.results.length ?? 0) > 1)
      console.log(`  passed at a further try: ${title}`);
  return { passed: expected + flaky, failed: unexpected, failures: found };
}

const unitReportFile = join(reportFolder, 'unit.json');
const endToEndReportFile = join(reportFolder, 'journeys.json');
const phoneExportArgs = ['export', '--platform', 'android', '--platform', 'ios', '--output-dir'];

await Promise.all([
  runCheck(
    'Android and iOS bundles',
    [toolPath('expo'), ...phoneExportArgs, join(reportFolder, 'phones')],
    'npx expo export --platform android --platform ios',
  ),
  runCheck('types', npmCommand('typecheck'), 'npm run typecheck'),
  runCheck('lint', npmCommand('lint'), 'npm run lint'),
]);
// Runs after the checks above, not together with them, because some tests time out on a busy processor.
await runCheck(
  'unit tests',
  [
    toolPath('vitest'),
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile=${unitReportFile}`,
  ],
  'npm run unit',
  {},
  readUnitOutcome,
);
const built = await runCheck(
  'browser build',
  [process.execPath, ...process.execArgv, 'scripts/build.ts'],
  'npm run build',
);
const browser = built && installBrowsers('FIREFOX');
if (browser && !findBrowser('FIREFOX')) console.log('There is no Firefox: its journey is not run.');
if (browser) {
  await runCheck(
    'journeys in the browser',
    [toolPath('playwright'), 'test', '--reporter=line,json'],
    'npx playwright test',
    // Removes NO_COLOR, because Playwright sets FORCE_COLOR, and Node prints a warning if a process has both variables.
    { NO_COLOR: undefined, CHROMIUM: browser, PLAYWRIGHT_JSON_OUTPUT_FILE: endToEndReportFile },
    readEndToEndOutcome,
  );
} else {
  console.log('✗ journeys in the browser: not run');
  total.failed += 1;
}
rmSync(reportFolder, { recursive: true, force: true });

const MAX_MESSAGE_LINES = 12;
for (const { title, rerunCommand, message = '' } of failures) {
  const firstLines = stripVTControlCharacters(message).split('\n').slice(0, MAX_MESSAGE_LINES);
  console.log(
    `\n✗ ${title}\n${firstLines.map((line) => `    ${line}`).join('\n')}\n  alone: ${rerunCommand}`,
  );
}
console.log(`\n${total.passed} passed, ${total.failed} failed`);
process.exit(total.failed > 0 ? 1 : 0);
