import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expect, signIn, test } from './journey';

/** A press on what has this name, word or beginning; `null` goes back. Each leads to a page, sheet or dialog to be looked at. */
type Step = string | RegExp | null;

const menu = (...items: string[]) => ['showDrawerIcon', ...items];
const lesson: Step[] = [/^The Water Cycle/, 'Lesson Info', null, '1Pin', 'Action', 'Reflection'];
const account: Step[] = [
  ...menu('settingsItem'),
  ...['profileItem', null, 'photoItem', null, 'pwdItem', null, 'aboutItem', null, 'switchRoles'],
  null,
  ...menu('SwitchAccount'),
];
const forum: Step[] = [
  ...[/^What to plant in June/, 'Options', null, 'Comment', null, null],
  ...[/^Member/, /^My Activity/, /^Message/],
];
const journal: Step[] = [...menu('journalItem'), 'Sort', null, 'New journal', null];
const planner: Step[] = [
  ...menu('toolsSubmenu', 'plannerItem'),
  ...[/^Project Week/, 'Introduction', null, /^Day 1/, null, null],
];

const TOURS: { who: string; steps: Step[] }[] = [
  { who: 'guest', steps: [...menu(), null, 'Show me around', null] },
  { who: 'mateo', steps: ['More actions', null, 'Add', null, ...lesson] },
  { who: 'mateo', steps: [...journal, ...planner, 'New Plan', null] },
  { who: 'mateo', steps: [...menu('toolsSubmenu', 'DownloadsItem'), ...account] },
  { who: 'amira', steps: ['Hide calendar', /^More about/, null, ...planner] },
  {
    who: 'amira',
    steps: [
      ...[...menu('hubItem'), /^Year 5 Maple/, 'Educators', 'Assessments', 'Settings', null],
      ...['Learning Experiences', 'Add LE', null, null, 'Create hub'],
    ],
  },
  { who: 'amira', steps: [...menu('toolsSubmenu', 'Connect'), ...forum] },
  { who: 'clara', steps: [/^The Water Cycle|^The Botanic Garden/, null, ...menu('hubItem')] },
  { who: 'jonas', steps: [...forum, ...account] },
];

const axe = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

/** What a screen reader or weak eyes would stumble over, and what lies beside the window. */
async function troublesOf(page: Page): Promise<string[]> {
  await page.evaluate(axe);
  return page.evaluate(async () => {
    const { violations } = await Reflect.get(window, 'axe').run(document, {
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'best-practice'],
      resultTypes: ['violations'],
    });
    type Violation = { id: string; impact: string; nodes: { html: string }[] };
    const serious = (violations as Violation[])
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`));
    const scrolls = (each: Element | null): boolean =>
      !!each &&
      (/auto|scroll|hidden|clip/.test(getComputedStyle(each).overflowX) ||
        scrolls(each.parentElement));
    const wide = [...document.querySelectorAll<HTMLElement>('button, input, textarea, [dir=auto]')]
      .filter((each) => each.checkVisibility({ visibilityProperty: true, opacityProperty: true }))
      .filter((each) => each.getBoundingClientRect().right > innerWidth + 1)
      .filter((each) => !scrolls(each.parentElement?.closest('[data-scroll]') ?? null))
      .map((each) => `beside the window: ${each.outerHTML.slice(0, 200)}`);
    return [...serious, ...wide];
  });
}

async function go(page: Page, step: Step) {
  if (step === null) await page.goBack();
  else {
    const found =
      step instanceof RegExp
        ? page.getByRole('button', { name: step }).or(page.getByRole('tab', { name: step }))
        : page.getByLabel(step, { exact: true }).or(page.getByText(step, { exact: true }));
    await found.filter({ visible: true }).first().click();
  }
  await page.waitForTimeout(700); // pages slide, dialogs fade
  await expect(page.getByRole('progressbar').filter({ visible: true })).toHaveCount(0);
}

for (const [width, height] of [
  [390, 844],
  [1280, 800],
] as const) {
  TOURS.forEach(({ who, steps }, at) => {
    test(`everybody can use what ${who} sees, ${width} wide (${at + 1})`, async ({
      page,
    }, info) => {
      await page.setViewportSize({ width, height });
      if (who === 'guest') {
        await page.goto('/');
        await page.getByLabel('guestBtn').click();
      } else await signIn(page, who);
      await expect(page.getByLabel('showDrawerIcon')).toBeVisible();
      const found = new Map<string, string>();
      const look = async (place: string) => {
        for (const trouble of await troublesOf(page))
          if (!found.has(trouble)) found.set(trouble, place);
        await page.screenshot({
          path: info.outputPath(`${found.size}-${place.replace(/\W+/g, '-')}.png`),
        });
      };
      await look('first page');
      let way = 'first page';
      for (const step of steps) {
        way = step === null ? `back from ${way}` : String(step);
        await go(page, step);
        if (step !== null) await look(way);
      }
      expect([...found].map(([trouble, place]) => `${place}: ${trouble}`)).toEqual([]);
    });
  });
}
