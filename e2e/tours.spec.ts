import { expect, signIn, takeStep, test } from './fixtures';
import { createPageChecker } from './pageChecker';

/**
 * Each step is the name of a control. The test presses this control, and checks the page or dialog that opens.
 * - "<" goes back.
 * - "…" at the end stands for the rest of the name.
 * - After a step in brackets, the page is not checked.
 */
const TOURS = [
  { user: 'signed out', steps: 'Sign Up, <, Forgot Password?' },
  { user: 'guest', steps: 'Menu, <, Filter, <, Show me around, Stop A…' },
  {
    user: 'mateo',
    steps: `Select, (Cancel), Add, Create new Folder, <, Science, Rename folder, (Cancel), Delete folder, <,
      (Home), (More actions for The Water Cycle), Move, <,
      (More actions for Why Bees Matter), Comment, <, Journey Through…`,
  },
  {
    user: 'mateo',
    steps: `(The Botanic Garden…), Lesson Info, <, Stop 3…, Enlarge: Picture, <, Action…, Hint, <, Attach,
      Photo, (<), Text size, (<), (<), Stop 4…, Action…`,
  },
  {
    user: 'mateo',
    steps: `(The Botanic Garden…), (Stop 3…), (Action…), (Attach), Math Writer, (<), (Attach), Chemistry Writer, (<),
      (<), (<), The Sound of Rain…`,
  },
  {
    user: 'mateo',
    steps: `Menu, Journal, Sort, Rain gauge…, <, New journal, (<), (Menu), Tools, Downloads, (Menu),
      Bluetooth Chat, (Menu), Scan QR, (<), (Menu), Planner, (Project Week…), Assessment…`,
  },
  {
    user: 'mateo',
    steps: `(Menu), Account Settings, Profile, <, Photo, <, Password, <, About, <, Offline chat, <, Switch Roles, <,
      (Menu), Switch Account, Add new account`,
  },
  {
    user: 'amira',
    steps: `More about…, Menu, (Tools), Planner, Filter, <, New Plan, <, Project Week…, Introduction, <,
      Day 1…, Show map, (<), (<), Assessment…, (<), (<), (More actions for Two Days in the City), Copy`,
  },
  {
    user: 'amira',
    steps: `(Menu), (Tools), (Planner), (More actions for Two Days in the City), Edit, Day 1…,
      Train to the city…, <, Add Event, Location*, <,
      Learning experience, Learning experience Select…, Filter`,
  },
  {
    user: 'amira',
    steps: `(Menu), Hubs, Create hub, <, (More actions for Year 5 Maple), Print, <, Year 5 Maple…, Join code, <,
      Settings, Add Itinerary Plan, <, <, Add LE, Filter`,
  },
  {
    user: 'amira',
    steps: `(Menu), (Hubs), (Year 5 Maple…), Educators, Amira…, <, Reassign, <, Dismiss, <, Add User, Scan QR code, <, <,
      Assessments`,
  },
  {
    user: 'amira',
    steps: `(Menu), (Tools), Connect, New topic, New Public Topic, <, Private…, Options, Add User, Filter, <, <, <,
      Message…, Create New Group, <, Garden Club…, Options, View Users`,
  },
  { user: 'clara', steps: '(Menu), (Account Settings), My User List, + Invite' },
  {
    user: 'jonas',
    steps: `What to plant in June…, Options, Report, <, Comment, <, <, Search, (Back), Member…, Amira…, <, Message…,
      My Activity…, Menu`,
  },
];

TOURS.forEach(({ user, steps }, index) => {
  test(`pages are accessible and no text is cut off (tour ${index + 1}: ${user})`, async ({
    page,
  }, info) => {
    test.slow(); // each page is checked at several sizes
    const { checkPage, listProblems } = await createPageChecker(page, info);
    if (user === 'signed out' || user === 'guest') await page.goto('/');
    else await signIn(page, user);
    if (user === 'guest') await page.getByLabel('guestBtn').click();
    await expect(
      page.getByLabel(user === 'signed out' ? 'loginBtn' : 'showDrawerIcon'),
    ).toBeVisible();

    if (!steps.startsWith('(')) await checkPage('0 first page');
    for (const [index, step] of steps.split(/,\s+/).entries()) {
      const isUnchecked = step.startsWith('(');
      await takeStep(page, isUnchecked ? step.slice(1, -1) : step);
      if (step !== '<' && !isUnchecked) await checkPage(`${index + 1} ${step}`);
    }
    expect(listProblems()).toEqual([]);
  });
});

/** Controls at the end of a row or page, and the steps that lead to them. */
const LAST_CONTROLS = [
  { user: 'amira', steps: [], role: 'button', name: 'Sunday' },
  { user: 'mateo', steps: ['Science…'], role: 'button', name: 'Experiments' },
  { user: 'mateo', steps: ['The Sound of Rain…'], role: 'radio', name: '5 stars' },
  { user: 'mateo', steps: ['Menu', 'Journal', 'Rain gauge…'], role: 'tab', name: 'Equation' },
] as const;

for (const { user, steps, role, name } of LAST_CONTROLS) {
  test(`a phone's browser at 200 % zoom does not cut off "${name}"`, async ({ page }) => {
    await page.setViewportSize({ width: 195, height: 422 });
    await signIn(page, user);
    for (const step of steps) await takeStep(page, step);
    await expect(page.getByRole(role, { name }).first()).toBeInViewport({ ratio: 0.9 });
  });
}
