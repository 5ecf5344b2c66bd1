import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from '@playwright/test';

/**
 * `CHROMIUM` and `FIREFOX` are also the environment variables that may contain the browser's path. `package` is the
 * name of the browser's Debian package.
 */
const BROWSERS = {
  CHROMIUM: {
    names: ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'],
    paths: [
      '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
      '/Applications/Chromium.app/Contents/MacOS/Chromium',
      'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
      chromium.executablePath(),
    ],
    package: 'chromium',
  },
  FIREFOX: {
    names: ['firefox-esr', 'firefox'],
    paths: [
      '/Applications/Firefox.app/Contents/MacOS/firefox',
      'C:\\Program Files\\Mozilla Firefox\\firefox.exe',
    ],
    package: 'firefox-esr',
  },
};
type Browser = keyof typeof BROWSERS;

/** Returns the path of the browser for the end-to-end tests, or undefined if none is installed. */
export function findBrowser(browser: Browser = 'CHROMIUM') {
  const configuredPath = process.env[browser];
  if (configuredPath) return configuredPath;
  const { names, paths } = BROWSERS[browser];
  const folders = String(process.env.PATH).split(delimiter);
  const candidatesInPath = folders.flatMap((folder) => names.map((name) => join(folder, name)));
  return [...candidatesInPath, ...paths].find((path) => existsSync(path));
}

/**
 * Installs missing browsers and returns the path of Chromium. If there is none, prints an error and returns undefined.
 */
export function installBrowsers(...otherBrowsers: Browser[]) {
  const missingBrowsers = (['CHROMIUM', ...otherBrowsers] as const).filter(
    (browser) => !findBrowser(browser),
  );
  const run = (program: string, ...args: string[]) => {
    console.log(`${program} ${args.join(' ')} …`);
    spawnSync(program, args, { stdio: 'ignore' });
  };
  if (missingBrowsers.length && process.getuid?.() === 0) {
    run('apt-get', 'update');
    for (const browser of missingBrowsers)
      run('apt-get', 'install', '-y', BROWSERS[browser].package);
  }
  if (!findBrowser()) run('node_modules/.bin/playwright', 'install', 'chromium');
  const chromiumPath = findBrowser();
  if (!chromiumPath) {
    console.error(
      'No browser: install Chromium or Chrome, or put its path into the setting CHROMIUM.',
    );
  }
  return chromiumPath;
}
