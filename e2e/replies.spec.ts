import type { Page } from '@playwright/test';
import { expect, go, signIn, test } from './journey';

// The services are developed by other teams. Whatever they reply, no page of the app may fail.

type Fields = Record<string, unknown>;
const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const map = (record: Fields, change: (value: unknown, name: string) => unknown): Fields =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]));
const isKey = (name: string) => /(id|type)$/i.test(name);

const YEAR_ONE = '0001-01-01T00:00:00';
const SCRIPT = 'window.isBroken = true';

/** Replaces all values except ids and types: lists become a text, everything else null. */
const empty = (record: Fields) =>
  map(record, (value, name) => (isKey(name) ? value : Array.isArray(value) ? 'none' : null));
const isName = (name: string) => /^(name|firstName)$/i.test(name);
/** Replaces numbers by objects, which React can't render. */
const strange = (record: Fields) =>
  map(record, (value, name) => {
    if (isName(name)) return `Strange ${String(value)}`;
    return typeof value === 'number' && !isKey(name) ? { value } : value;
  });
/** Replaces all dates except end dates by the year 1, which the services send for "no date". */
const dateless = (value: unknown, name = ''): unknown => {
  if (Array.isArray(value)) return value.map((each) => dateless(each));
  if (isRecord(value)) return map(value, dateless);
  if (isName(name)) return `Dateless ${String(value)}`;
  const isStart = /(date|time)/i.test(name) && !/^end/i.test(name);
  return isStart && typeof value === 'string' ? YEAR_ONE : value;
};
/** Adds a script to all texts and links, as an attacker would. */
const hostile = (value: unknown, name = ''): unknown => {
  if (Array.isArray(value)) return value.map((each) => hostile(each));
  if (isRecord(value)) return map(value, hostile);
  if (typeof value !== 'string' || isKey(name) || /date|time/i.test(name)) return value;
  return /^https?:/.test(value)
    ? `javascript:${SCRIPT}`
    : `<img src=x onerror="${SCRIPT}">${value}`;
};

/** Adds invalid copies of its first record to every list in a reply. */
function spoil(body: unknown): unknown {
  if (isRecord(body)) return map(body, spoil);
  if (!Array.isArray(body)) return body;
  const [first] = body;
  if (!isRecord(first)) return body;
  const ends = [first, body.at(-1)].map((end) => hostile(end));
  const copies = [empty(first), strange(first), dateless(first), ...ends].map((copy, at) =>
    map(isRecord(copy) ? copy : {}, (value, name) => {
      if (!/^(id|leid|extid|userid|assessmentid)$/i.test(name)) return value;
      return typeof value === 'number' ? value + (at + 1) * 1_000_000 : `${String(value)}${at}`;
    }),
  );
  return [...body.map(spoil), null, ...copies];
}

const THEIRS = '^/(learning|itinerary|forum|country|user/api/accounts/child)';

/** The steps have the same format as in `everyone.spec.ts`. */
const WALKS = [
  {
    who: 'mateo',
    steps: 'Why Bees Matter…, Stop 2…, Join the conference, <, <, Menu, Journal, Rain gauge…',
  },
  {
    who: 'amira',
    steps: 'Menu, Tools, Planner, Dateless…, <, Project Week…, Day 1…, Show map',
  },
  { who: 'amira', steps: 'Menu, Hubs, Year 5 Maple…, Educators, Assessments' },
  {
    who: 'jonas',
    steps: 'What to plant in June…, <, Member…, Amira…, <, Message…, Garden Club…, <, My Activity…',
  },
];
const ROOMS = 'Menu, Hubs, Menu, Tools, Planner, Menu, Connect';

/** Texts that show that a page has failed, or has rendered a missing value. */
const ODD = /.*(\bnull\b|undefined|NaN|\b0001\b|Success|could not be opened).*/;

async function walk(page: Page, steps: string) {
  await expect(page.getByLabel('showDrawerIcon').first()).toBeVisible();
  for (const step of steps.split(/,\s+/)) {
    await go(page, step);
    const read = async () => {
      const [odd] = ODD.exec(await page.locator('body').innerText()) ?? [];
      expect(odd, step).toBeUndefined();
    };
    await read();
    for (const pin of await page.locator('.leaflet-interactive').all()) {
      await pin.dispatchEvent('click');
      await read();
    }
  }
}

/** React's error for a value that can't be rendered. It is expected: only the item with this value shows an error. */
const NOT_DRAWN = /React error #31/;

/** Collects uncaught errors and console errors, including those about blocked scripts. */
function listen(page: Page) {
  const troubles: string[] = [];
  page.on('pageerror', (error) => troubles.push(error.stack ?? error.message));
  page.on('console', (message) => {
    const text = message.text();
    if (
      message.type() === 'error' &&
      !/Failed to load resource/.test(text) &&
      !NOT_DRAWN.test(text)
    )
      troubles.push(text);
  });
  return troubles;
}

for (const { who, steps } of WALKS) {
  test(`no page fails when lists contain invalid records: ${steps}`, async ({ page, sandbox }) => {
    const troubles = listen(page);
    sandbox.fail({ path: THEIRS, kind: 'changed', change: spoil });
    await signIn(page, who);
    await walk(page, steps);
    await page.reload();
    await walk(page, steps); // with the data that was saved on the device
    expect(troubles).toEqual([]);
  });
}

for (const [who, answer] of [
  ["'false'", { kind: 'status', status: 200, body: false }],
  ['the text of a web filter', { kind: 'page', body: 'This is blocked.' }],
] as const) {
  test(`no page fails when every reply is ${who}`, async ({ page, sandbox }) => {
    const troubles = listen(page);
    await signIn(page, 'amira');
    await walk(page, ROOMS);
    sandbox.fail({ path: THEIRS, ...answer });
    await page.reload();
    await walk(page, ROOMS);
    expect(troubles).toEqual([]);
  });
}

test('a page that failed because of an invalid reply can be opened again later', async ({
  page,
  sandbox,
}) => {
  const breakNames = (body: unknown): unknown =>
    Array.isArray(body)
      ? body.map((plan) => (isRecord(plan) ? { ...plan, Name: { text: plan.Name } } : plan))
      : body;
  sandbox.fail({ path: 'fullplans', kind: 'changed', change: breakNames });
  await signIn(page, 'amira');
  for (const step of ['Menu', 'Tools', 'Planner']) await go(page, step);
  await expect(page.getByText('This page could not be opened.')).toBeVisible();

  sandbox.heal();
  await page.reload();
  for (const step of ['Menu', 'Tools', 'Planner']) await go(page, step);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByText('Project Week')).toBeVisible();
});
