import type { Page } from '@playwright/test';
import { expect, signIn, takeStep, test } from './fixtures';

// Tests that no page of the app fails if the services, which other teams develop, send invalid data.

type UnknownRecord = Record<string, unknown>;
const isRecord = (value: unknown): value is UnknownRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const mapValues = (
  record: UnknownRecord,
  change: (value: unknown, name: string) => unknown,
): UnknownRecord =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]));
const isIdOrType = (name: string) => /(id|type)$/i.test(name);

const YEAR_ONE = '0001-01-01T00:00:00';
const INJECTED_SCRIPT = 'window.isBroken = true';

/** Replaces lists by a text and all other values by null, except for ids and types. */
const withNulls = (record: UnknownRecord) =>
  mapValues(record, (value, name) =>
    isIdOrType(name) ? value : Array.isArray(value) ? 'none' : null,
  );
const isName = (name: string) => /^(name|firstName)$/i.test(name);
/** Replaces numbers by objects, which React can't render. */
const withObjects = (record: UnknownRecord) =>
  mapValues(record, (value, name) => {
    if (isName(name)) return `Strange ${String(value)}`;
    return typeof value === 'number' && !isIdOrType(name) ? { value } : value;
  });
/** Replaces all dates except end dates by a date in the year 1, which the services send instead of an empty date. */
const withoutDates = (value: unknown, name = ''): unknown => {
  if (Array.isArray(value)) return value.map((each) => withoutDates(each));
  if (isRecord(value)) return mapValues(value, withoutDates);
  if (isName(name)) return `Dateless ${String(value)}`;
  const isStart = /(date|time)/i.test(name) && !/^end/i.test(name);
  return isStart && typeof value === 'string' ? YEAR_ONE : value;
};
/** Adds a script to all texts and links, as an attacker would. */
const withScripts = (value: unknown, name = ''): unknown => {
  if (Array.isArray(value)) return value.map((each) => withScripts(each));
  if (isRecord(value)) return mapValues(value, withScripts);
  if (typeof value !== 'string' || isIdOrType(name) || /date|time/i.test(name)) return value;
  return /^https?:/.test(value)
    ? `javascript:${INJECTED_SCRIPT}`
    : `<img src=x onerror="${INJECTED_SCRIPT}">${value}`;
};

/** Adds null, and invalid copies of the first and last record, to every list in a reply. */
function addInvalidRecords(body: unknown): unknown {
  if (isRecord(body)) return mapValues(body, addInvalidRecords);
  if (!Array.isArray(body)) return body;
  const [first] = body;
  if (!isRecord(first)) return body;
  const withScriptCopies = [first, body.at(-1)].map((end) => withScripts(end));
  const copies = [
    withNulls(first),
    withObjects(first),
    withoutDates(first),
    ...withScriptCopies,
  ].map((copy, index) =>
    mapValues(isRecord(copy) ? copy : {}, (value, name) => {
      if (!/^(id|leid|extid|userid|assessmentid)$/i.test(name)) return value;
      return typeof value === 'number'
        ? value + (index + 1) * 1_000_000
        : `${String(value)}${index}`;
    }),
  );
  return [...body.map(addInvalidRecords), null, ...copies];
}

const SERVICE_PATHS = '^/(learning|itinerary|forum|country|user/api/accounts/child)';

/** The steps have the same format as in `tours.spec.ts`. */
const TOURS = [
  {
    user: 'mateo',
    steps: 'Why Bees Matter…, Stop 2…, Join the conference, <, <, Menu, Journal, Rain gauge…',
  },
  {
    user: 'amira',
    steps: 'Menu, Tools, Planner, Dateless…, <, Project Week…, Day 1…, Show map',
  },
  { user: 'amira', steps: 'Menu, Hubs, Year 5 Maple…, Educators, Assessments' },
  {
    user: 'jonas',
    steps: 'What to plant in June…, <, Member…, Amira…, <, Message…, Garden Club…, <, My Activity…',
  },
];
const MENU_PAGES = 'Menu, Hubs, Menu, Tools, Planner, Menu, Connect';

/** If a page contains one of these texts, it has failed or rendered a missing value. */
const INVALID_TEXT = /.*(\bnull\b|undefined|NaN|\b0001\b|Success|could not be opened).*/;

async function takeTour(page: Page, steps: string) {
  await expect(page.getByLabel('showDrawerIcon').first()).toBeVisible();
  for (const step of steps.split(/,\s+/)) {
    await takeStep(page, step);
    const checkText = async () => {
      const [invalidText] = INVALID_TEXT.exec(await page.locator('body').innerText()) ?? [];
      expect(invalidText, step).toBeUndefined();
    };
    await checkText();
    for (const pin of await page.locator('.leaflet-interactive').all()) {
      await pin.dispatchEvent('click');
      await checkText();
    }
  }
}

/**
 * React's error for a value that can't be rendered. The tests ignore this error, because the app shows a message in
 * place of the invalid item, and the rest of the page still works.
 */
const RENDER_ERROR = /React error #31/;

/** Collects uncaught errors and console errors, including those about blocked scripts. */
function collectErrors(page: Page) {
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.stack ?? error.message));
  page.on('console', (message) => {
    const text = message.text();
    if (
      message.type() === 'error' &&
      !/Failed to load resource/.test(text) &&
      !RENDER_ERROR.test(text)
    )
      errors.push(text);
  });
  return errors;
}

for (const { user, steps } of TOURS) {
  test(`no page fails when lists contain invalid records: ${steps}`, async ({ page, sandbox }) => {
    const errors = collectErrors(page);
    sandbox.fail({ path: SERVICE_PATHS, kind: 'changed', change: addInvalidRecords });
    await signIn(page, user);
    await takeTour(page, steps);
    await page.reload();
    await takeTour(page, steps); // with the data that was saved on the device
    expect(errors).toEqual([]);
  });
}

for (const [reply, fault] of [
  ["'false'", { kind: 'status', status: 200, body: false }],
  ['the text of a web filter', { kind: 'page', body: 'This is blocked.' }],
] as const) {
  test(`no page fails when the server replies to every request with ${reply}`, async ({
    page,
    sandbox,
  }) => {
    const errors = collectErrors(page);
    await signIn(page, 'amira');
    await takeTour(page, MENU_PAGES);
    sandbox.fail({ path: SERVICE_PATHS, ...fault });
    await page.reload();
    await takeTour(page, MENU_PAGES);
    expect(errors).toEqual([]);
  });
}

test('if a page fails because of invalid data from the server, the page can be opened when the data is valid again', async ({
  page,
  sandbox,
}) => {
  const makeNamesInvalid = (body: unknown): unknown =>
    Array.isArray(body)
      ? body.map((plan) => (isRecord(plan) ? { ...plan, Name: { text: plan.Name } } : plan))
      : body;
  sandbox.fail({ path: 'fullplans', kind: 'changed', change: makeNamesInvalid });
  await signIn(page, 'amira');
  for (const step of ['Menu', 'Tools', 'Planner']) await takeStep(page, step);
  await expect(page.getByText('This page could not be opened.')).toBeVisible();

  sandbox.heal();
  await page.reload();
  for (const step of ['Menu', 'Tools', 'Planner']) await takeStep(page, step);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByText('Project Week')).toBeVisible();
});
