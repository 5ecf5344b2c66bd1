import { join } from 'node:path';
import type { Browser, BrowserContext, CDPSession, Page } from '@playwright/test';
import { PASSWORD } from '../sandbox/sample/people.ts';
import { median } from './median.ts';
import { MIN_LOGO_MS } from './minLogoTime.ts';
import type { BenchContext, Result } from './run.ts';
import { measureOnSimulatedPhone } from './speed.ts';

const ROUNDS = 5;
const LESSON_CARD = '[aria-label^="The Water Cycle"]';
const MAP_PIN = '[aria-label="1Pin"] button';
const PHASE_TAB = '[role="tab"]';
/** A slow connection, as in a village school: 1.6 Mbit/s with a latency of 150 ms. */
const SLOW_CONNECTION = {
  offline: false,
  downloadThroughput: 200_000,
  uploadThroughput: 90_000,
  latency: 150,
};

const newPage = async (context: BrowserContext) => {
  const page = await context.newPage();
  return { page, devTools: await context.newCDPSession(page) };
};

/** Returns the seconds from the start of loading the page until an element is visible. */
async function measureStart(page: Page, selector: string) {
  await page.addInitScript((targetSelector) => {
    const checkElement = () => {
      const found = document.querySelector(targetSelector);
      if (found?.checkVisibility({ visibilityProperty: true })) performance.mark('shown');
      else requestAnimationFrame(checkElement);
    };
    checkElement();
  }, selector);
  await page.goto('/');
  const shown = await page.waitForFunction(
    () => performance.getEntriesByName('shown')[0]?.startTime,
    undefined,
    { timeout: 60_000 },
  );
  return Number(await shown.jsonValue()) / 1000;
}

/** Presses the element `pressedSelector`. Returns the milliseconds until the element `targetSelector` is visible. */
const measureOpening = (page: Page, pressedSelector: string, targetSelector: string) =>
  page.evaluate(
    async ([button = '', next = '']) => {
      const findVisible = (selector: string) =>
        [...document.querySelectorAll<HTMLElement>(selector)].find((each) =>
          each.checkVisibility({ visibilityProperty: true }),
        );
      const startTime = performance.now();
      findVisible(button)?.click();
      while (!findVisible(next)) await new Promise(requestAnimationFrame);
      return performance.now() - startTime;
    },
    [pressedSelector, targetSelector],
  );

async function signIn(context: BrowserContext) {
  const page = await context.newPage();
  await page.goto('/');
  await page.getByLabel('usernameTxt').fill('mateo@maple.example');
  await page.getByLabel('passwordTxt').fill(PASSWORD);
  await page.getByLabel('loginBtn').click();
  await page.locator(LESSON_CARD).first().waitFor();
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined));
  await page.waitForTimeout(2000); // the sign-in is saved on the disk
  await page.close();
}

/**
 * Measures how long a signed-in user waits for the start of the app, for a lesson, and for a stop on the lesson's map.
 */
async function measureDailyUse(context: BrowserContext, isPhone: boolean) {
  const waitFactor = isPhone ? 4 : 1;
  const times = { start: [] as number[], lesson: [] as number[], stop: [] as number[] };
  for (let round = 0; round < ROUNDS; round += 1) {
    const { page, devTools } = await newPage(context);
    const measureTime = (action: () => Promise<number>) =>
      isPhone ? measureOnSimulatedPhone(page, devTools, action) : action();
    times.start.push(
      await measureTime(async () => (await measureStart(page, LESSON_CARD)) - MIN_LOGO_MS / 1000),
    );
    await page.waitForTimeout(1500 * waitFactor); // meanwhile, the app loads the scripts of the next pages
    times.lesson.push(await measureTime(() => measureOpening(page, LESSON_CARD, MAP_PIN)));
    await page.waitForTimeout(500 * waitFactor);
    times.stop.push(await measureTime(() => measureOpening(page, MAP_PIN, PHASE_TAB)));
    await page.close();
  }
  return { start: median(times.start), lesson: median(times.lesson), stop: median(times.stop) };
}

const throttleNetwork = async (devTools: CDPSession) => {
  await devTools.send('Network.enable');
  await devTools.send('Network.emulateNetworkConditions', SLOW_CONNECTION);
};

/** Measures the first visit on a cheap phone with the slow connection of a village school. */
async function measureFirstVisit(browser: Browser, baseURL: string) {
  const firstPaintTimes: number[] = [];
  const signInPageTimes: number[] = [];
  for (let round = 0; round < 3; round += 1) {
    const context = await browser.newContext({ baseURL });
    const { page, devTools } = await newPage(context);
    signInPageTimes.push(
      await measureOnSimulatedPhone(page, devTools, async () => {
        await throttleNetwork(devTools);
        return (await measureStart(page, '[aria-label="usernameTxt"]')) - MIN_LOGO_MS / 1000;
      }),
    );
    firstPaintTimes.push(
      await page.evaluate(
        () => (performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? NaN) / 1000,
      ),
    );
    await context.close();
  }
  return { first: median(firstPaintTimes), signInPage: median(signInPageTimes) };
}

export async function measure({
  browser,
  executablePath,
  sandbox,
  folder,
}: BenchContext): Promise<Result[]> {
  const context = await browser.browserType().launchPersistentContext(join(folder, 'daily'), {
    executablePath,
    baseURL: sandbox.origin,
    viewport: { width: 390, height: 844 },
  });
  await signIn(context);
  const fastComputer = await measureDailyUse(context, false);
  const cheapPhone = await measureDailyUse(context, true);
  await context.close();
  const slowFirstVisit = await measureFirstVisit(browser, sandbox.origin);
  const onCheapPhone = ' on a cheap phone';
  return [
    { name: 'Signed-in start to the first lesson', value: fastComputer.start, unit: 's', max: 0.6 },
    { name: 'A lesson opens', value: fastComputer.lesson, unit: 'ms', max: 200 },
    { name: 'A stop of its map opens', value: fastComputer.stop, unit: 'ms', max: 100 },
    { name: `Signed-in start${onCheapPhone}`, value: cheapPhone.start, unit: 's', max: 1 },
    { name: `A lesson opens${onCheapPhone}`, value: cheapPhone.lesson, unit: 'ms', max: 400 },
    {
      name: `A stop of its map opens${onCheapPhone}`,
      value: cheapPhone.stop,
      unit: 'ms',
      max: 200,
    },
    {
      name: 'Village school: the first text or picture',
      value: slowFirstVisit.first,
      unit: 's',
      max: 1,
    },
    {
      name: 'Village school: the sign-in page',
      value: slowFirstVisit.signInPage,
      unit: 's',
      max: 3,
    },
  ];
}
