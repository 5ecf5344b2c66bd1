import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from '@playwright/test';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];
const PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
];

/** The Chromium of the journeys: the setting CHROMIUM, one on the PATH or in its usual place, or Playwright's own. */
export function findBrowser() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = String(process.env.PATH).split(delimiter);
  const onPath = folders.flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...onPath, ...PLACES, chromium.executablePath()].find((path) => existsSync(path));
}

/** Finds a browser or installs one. Says in one line what to do when neither works. */
export function needBrowser() {
  const found = findBrowser();
  if (found) return found;
  console.log('Installing Chromium …');
  const asRoot = process.getuid?.() === 0;
  const quiet = { stdio: 'ignore' } as const;
  if (asRoot && spawnSync('apt-get', ['update'], quiet).status === 0) {
    spawnSync('apt-get', ['install', '-y', 'chromium'], quiet);
  }
  if (!findBrowser()) {
    spawnSync('node_modules/.bin/playwright', ['install', 'chromium'], quiet);
  }
  const installed = findBrowser();
  if (!installed) {
    console.error(
      'No browser: install Chromium or Chrome, or put its path into the setting CHROMIUM.',
    );
  }
  return installed;
}
