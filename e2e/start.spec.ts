import { expect, signIn, test } from './journey';

const OFFLINE = 'You are using the app in offline mode';

test('signs in and stays signed in, also while the back end is off', async ({ page, sandbox }) => {
  await signIn(page, 'mateo');
  await expect(page.getByText('The Water Cycle')).toBeVisible();
  await page.reload();
  await expect(page.getByText('The Water Cycle')).toBeVisible();

  sandbox.fail({ path: '.', kind: 'none' });
  await page.reload();
  await expect(page.getByText(OFFLINE)).toBeVisible();
  sandbox.heal();
  await expect(page.getByText(OFFLINE)).toBeHidden({ timeout: 30_000 });
});

for (const [name, title] of [
  ['jonas', 'Forum'],
  ['amira', 'Timetable'],
  ['clara', 'Library'],
  ['mateo', 'Library'],
]) {
  test(`${name} lands on ${title}`, async ({ page }) => {
    await signIn(page, name ?? '');
    await expect(page.getByRole('heading', { name: title, exact: true }).first()).toBeVisible();
  });
}

test('a guest lands in the library', async ({ page }) => {
  await page.goto('/');
  await page.getByLabel('guestBtn').click();
  await expect(page.getByRole('heading', { name: 'Library', exact: true }).first()).toBeVisible();
});

test('a link that is opened while signed out waits for the sign-in', async ({ page }) => {
  await signIn(page, 'mateo', '/#/le/70/12');
  await expect(page.getByRole('heading', { name: 'The Botanic Garden' }).first()).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Library', exact: true }).first()).toBeVisible();
});

test('what was signed in outlives a killed browser', async ({ device }) => {
  let page = await device.open();
  await signIn(page, 'mateo');
  await expect(page.getByText('The Water Cycle')).toBeVisible();
  await device.kill();
  page = await device.open();
  await page.goto('/');
  await expect(page.getByText('The Water Cycle')).toBeVisible();
});

test('says so when the settings are missing', async ({ page, sandbox }) => {
  sandbox.fail({ path: '/settings.json', kind: 'status', status: 404 });
  await page.goto('/');
  await expect(page.getByText('settings.json')).toBeVisible();
});
