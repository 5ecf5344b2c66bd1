import { join } from 'node:path';
import type { Browser, BrowserContext, CDPSession, Page } from '@playwright/test';
import { PASSWORD } from '../sandbox/sample/people.ts';
import { median } from './median.ts';
import { PAUSE } from './pause.ts';
import type { Result, Tools } from './run.ts';
import { onPhone } from './speed.ts';

const ROUNDS = 5;
const CARD = '[aria-label^="The Water Cycle"]';
const PIN = '[aria-label="1Pin"] button';
const STEP = '[role="tab"]';
/** The connection of a village school: 1.6 Mbit/s, and a latency of 150 ms. */
const SCHOOL = {
  offline: false,
  downloadThroughput: 200_000,
  uploadThroughput: 90_000,
  latency: 150,
};

const newPage = async (context: BrowserContext) => {
  const page = await context.newPage();
  return { page, tools: await context.newCDPSession(page) };
};

/** Returns the seconds from the start of the page until an element is visible, as measured within the page. */
async function start(page: Page, selector: string) {
  await page.addInitScript((wanted) => {
    const look = () => {
      const found = document.querySelector(wanted);
      if (found?.checkVisibility({ visibilityProperty: true })) performance.mark('shown');
      else requestAnimationFrame(look);
    };
    look();
  }, selector);
  await page.goto('/');
  const shown = await page.waitForFunction(
    () => performance.getEntriesByName('shown')[0]?.startTime,
    undefined,
    { timeout: 60_000 },
  );
  return Number(await shown.jsonValue()) / 1000;
}

/** Presses the element `press`, and returns the milliseconds until the element `wanted` is visible. */
const opening = (page: Page, press: string, wanted: string) =>
  page.evaluate(
    async ([button = '', next = '']) => {
      const visible = (selector: string) =>
        [...document.querySelectorAll<HTMLElement>(selector)].find((each) =>
          each.checkVisibility({ visibilityProperty: true }),
        );
      const began = performance.now();
      visible(button)?.click();
      while (!visible(next)) await new Promise(requestAnimationFrame);
      return performance.now() - began;
    },
    [press, wanted],
  );

async function signIn(context: BrowserContext) {
  const page = await context.newPage();
  await page.goto('/');
  await page.getByLabel('usernameTxt').fill('mateo@maple.example');
  await page.getByLabel('passwordTxt').fill(PASSWORD);
  await page.getByLabel('loginBtn').click();
  await page.locator(CARD).first().waitFor();
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined));
  await page.waitForTimeout(2000); // the sign-in is saved on the disk
  await page.close();
}

/** Measures for a signed-in user how long it takes to start the app, to open a lesson and to open one of its stops. */
async function daily(context: BrowserContext, isPhone: boolean) {
  const pause = isPhone ? 4 : 1;
  const times = { start: [] as number[], lesson: [] as number[], stop: [] as number[] };
  for (let round = 0; round < ROUNDS; round += 1) {
    const { page, tools } = await newPage(context);
    const timed = (time: () => Promise<number>) => (isPhone ? onPhone(page, tools, time) : time());
    times.start.push(await timed(async () => (await start(page, CARD)) - PAUSE / 1000));
    await page.waitForTimeout(1500 * pause); // the scripts of the next pages are loaded
    times.lesson.push(await timed(() => opening(page, CARD, PIN)));
    await page.waitForTimeout(500 * pause);
    times.stop.push(await timed(() => opening(page, PIN, STEP)));
    await page.close();
  }
  return { start: median(times.start), lesson: median(times.lesson), stop: median(times.stop) };
}

const slowDown = async (tools: CDPSession) => {
  await tools.send('Network.enable');
  await tools.send('Network.emulateNetworkConditions', SCHOOL);
};

/** Measures the first visit on a cheap phone with the slow connection of a village school. */
async function school(browser: Browser, baseURL: string) {
  const first: number[] = [];
  const signInPage: number[] = [];
  for (let round = 0; round < 3; round += 1) {
    const context = await browser.newContext({ baseURL });
    const { page, tools } = await newPage(context);
    signInPage.push(
      await onPhone(page, tools, async () => {
        await slowDown(tools);
        return (await start(page, '[aria-label="usernameTxt"]')) - PAUSE / 1000;
      }),
    );
    first.push(
      await page.evaluate(
        () => (performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? NaN) / 1000,
      ),
    );
    await context.close();
  }
  return { first: median(first), signInPage: median(signInPage) };
}

export async function measure({
  browser,
  executablePath,
  sandbox,
  folder,
}: Tools): Promise<Result[]> {
  const context = await browser.browserType().launchPersistentContext(join(folder, 'daily'), {
    executablePath,
    baseURL: sandbox.origin,
    viewport: { width: 390, height: 844 },
  });
  await signIn(context);
  const quick = await daily(context, false);
  const slow = await daily(context, true);
  await context.close();
  const far = await school(browser, sandbox.origin);
  const on = ' on a cheap phone';
  return [
    { what: 'Signed-in start to the first lesson', value: quick.start, unit: 's', atMost: 0.6 },
    { what: 'A lesson opens', value: quick.lesson, unit: 'ms', atMost: 200 },
    { what: 'A stop of its map opens', value: quick.stop, unit: 'ms', atMost: 100 },
    { what: `Signed-in start${on}`, value: slow.start, unit: 's', atMost: 1 },
    { what: `A lesson opens${on}`, value: slow.lesson, unit: 'ms', atMost: 400 },
    { what: `A stop of its map opens${on}`, value: slow.stop, unit: 'ms', atMost: 200 },
    { what: 'Village school: something on the screen', value: far.first, unit: 's', atMost: 1 },
    { what: 'Village school: the sign-in page', value: far.signInPage, unit: 's', atMost: 3 },
  ];
}
