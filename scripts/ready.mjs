// `node scripts/ready.mjs FILE.ts` installs missing packages, and then runs FILE.ts with the Node version that
// package.json names. This script itself must work with Node 20 and without any packages.
import { spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

process.chdir(join(dirname(fileURLToPath(import.meta.url)), '..'));

const packagesIn = (file) => {
  try {
    return JSON.parse(readFileSync(file, 'utf8')).packages;
  } catch {
    return {};
  }
};

function isInstalled() {
  const installed = packagesIn('node_modules/.package-lock.json');
  return Object.entries(packagesIn('package-lock.json')).every(
    ([path, { version, optional, link }]) =>
      !path || optional || link || installed[path]?.version === version,
  );
}

function run(command, args) {
  const child = spawn(command, args, { stdio: 'inherit' });
  // Ignores Ctrl-C, which also reaches the child process: this process waits until the child has cleaned up.
  process.on('SIGINT', () => {});
  process.on('SIGTERM', () => child.kill('SIGTERM'));
  return new Promise((done) => {
    child.on('exit', (code, signal) => done(code ?? (signal ? 1 : 0)));
    child.on('error', (error) => {
      console.error(error.message);
      done(1);
    });
  });
}

if (!isInstalled()) {
  console.log('Installing the packages, which takes a minute …');
  const npm = process.env.npm_execpath;
  // Shows only errors, because npm prints many warnings if it runs on an older version of Node.
  const quiet = ['ci', '--loglevel=error', '--no-fund', '--no-audit'];
  const code = npm ? await run(process.execPath, [npm, ...quiet]) : await run('npm', quiet);
  if (code !== 0) process.exit(code);
}

const node = join(
  'node_modules',
  'node',
  'bin',
  process.platform === 'win32' ? 'node.exe' : 'node',
);
process.exit(
  await run(node, ['--disable-warning=MODULE_TYPELESS_PACKAGE_JSON', ...process.argv.slice(2)]),
);
