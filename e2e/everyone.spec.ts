import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expect, signIn, test } from './journey';

/**
 * Each press on a button or tab leads to a page, sheet or dialog to be looked at: its name, or how it begins. "<" goes back.
 * A lesson's card, say, is called by all that it shows.
 */
const TOURS = [
  { who: 'guest', steps: 'Menu, <, Filter, <, Show me around' },
  {
    who: 'mateo',
    steps: `Select, Cancel, Add, <, The Botanic Garden…, Lesson Info, <,
      Stop 3…, Action…, Hint, <, Attach, <, Text size`,
  },
  {
    who: 'mateo',
    steps: 'Menu, Journal, Sort, Rain gauge…, <, New journal, <, Menu, Tools, Downloads',
  },
  {
    who: 'mateo',
    steps: `Menu, Account Settings, Profile, <, Photo, <, Password, <, About, <, Switch Roles, <,
      Menu, Switch Account`,
  },
  {
    who: 'amira',
    steps: `More about…, Menu, Tools, Planner, Filter, <, New Plan, <, Project Week…, Introduction, <,
      Day 1…, Show map, <, <, <, More actions for Two Days in the City, Edit, Day 1…, Add Event`,
  },
  {
    who: 'amira',
    steps: `Menu, Hubs, Create hub, <, Year 5 Maple…, Join code, <, Settings, <, Add LE, <,
      Educators, Add User, <, Assessments`,
  },
  { who: 'amira', steps: 'Menu, Tools, Connect, New topic, New Public Topic' },
  { who: 'clara', steps: 'Menu, Account Settings, My User List, + Invite' },
  {
    who: 'jonas',
    steps: 'What to plant in June…, Options, <, Comment, <, <, Member…, Message…, My Activity…',
  },
];

// Dialogs stay open while the window changes; the steps are taken on a phone's.
const WINDOWS = [
  { width: 1280, height: 800 },
  { width: 390, height: 844 },
];

const axe = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

/** What a screen reader or weak eyes would stumble over, and what the window's edge cuts. */
const troublesOf = (page: Page) =>
  page.evaluate(async () => {
    type Violation = { id: string; impact: string; nodes: { html: string }[] };
    const { violations }: { violations: Violation[] } = await Reflect.get(window, 'axe').run({
      resultTypes: ['violations'],
      // A card's name begins with its title and says its facts in an order that can be heard.
      rules: { 'label-content-name-mismatch': { enabled: false } },
    });
    const serious = violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));

    const controls = [...document.querySelectorAll('[role], button, input, textarea')];
    const unnamed = controls
      .filter((each) => /^[a-z\d]+[A-Z]\w*$/.test(each.getAttribute('aria-label') ?? ''))
      .map((each) => `named for automation, not for people: ${each.outerHTML}`);

    const scrolls = (each: Element | null): boolean =>
      !!each &&
      (/auto|scroll/.test(getComputedStyle(each).overflowX) || scrolls(each.parentElement));
    const cut = controls
      .filter((each) => {
        const { left, right } = each.getBoundingClientRect();
        return left < innerWidth && right > innerWidth + 1 && !scrolls(each.parentElement);
      })
      .map((each) => `cut by the window: ${each.outerHTML}`);
    return [...serious, ...unnamed, ...cut].map((trouble) => trouble.slice(0, 300));
  });

async function go(page: Page, step: string) {
  if (step === '<') await page.goBack();
  else {
    const name = step.endsWith('…') ? new RegExp(`^${step.slice(0, -1)}`) : step;
    const control = page
      .getByRole('button', { name, exact: true })
      .or(page.getByRole('tab', { name, exact: true }));
    await control.filter({ visible: true }).last().press('Enter');
  }
  await page.waitForTimeout(400); // pages slide, dialogs fade
  await expect(page.getByRole('progressbar').filter({ visible: true })).toHaveCount(0);
}

TOURS.forEach(({ who, steps }, at) => {
  test(`everybody can use what ${who} sees (${at + 1})`, async ({ page }, info) => {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await page.addInitScript(axe);
    if (who === 'guest') {
      await page.goto('/');
      await page.getByLabel('guestBtn').click();
    } else await signIn(page, who);
    await expect(page.getByLabel('showDrawerIcon')).toBeVisible();

    const found = new Map<string, string>();
    const look = async (place: string) => {
      for (const size of WINDOWS) {
        await page.setViewportSize(size);
        for (const trouble of await troublesOf(page))
          if (!found.has(trouble)) found.set(trouble, `${place}, ${size.width} wide`);
        if (process.env.PICTURES)
          await page.screenshot({ path: info.outputPath(`${place}-${size.width}.png`) });
      }
    };
    await look('0 first page');
    for (const [index, step] of steps.split(/,\s+/).entries()) {
      await go(page, step);
      // An open row closes when the window changes.
      if (step !== '<' && !step.startsWith('More actions')) await look(`${index + 1} ${step}`);
    }
    expect([...found].map(([trouble, place]) => `${place}: ${trouble}`)).toEqual([]);
  });
});
