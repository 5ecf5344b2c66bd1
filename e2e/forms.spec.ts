import type { Page } from '@playwright/test';
import { enterCredentials, expect, signIn, test, waitUntilSaved } from './fixtures';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
const visibleText = (page: Page, text: string) =>
  page.getByText(text, { exact: true }).filter({ visible: true });
const restoredNotice = (page: Page) => visibleText(page, 'You had not saved this yet.');

async function openEvent(page: Page, title: string) {
  await button(page, 'Menu').click();
  await button(page, 'Tools').click();
  await button(page, 'Planner').click();
  await button(page, /^Two Days in the City/).press('ArrowLeft');
  await button(page, 'Edit').click();
  await button(page, /^Day 1/).click();
  await visibleText(page, title).click();
}
async function openNewHub(page: Page) {
  await button(page, 'Menu').click();
  await page.getByLabel('hubItem').click();
  await button(page, 'Create hub').click();
}
async function openAccounts(page: Page) {
  await button(page, 'Menu').click();
  await button(page, 'Switch Account').click();
}

test('the draft of a form is kept when the browser is killed, and deleted when the user presses "Cancel"', async ({
  device,
  sandbox,
}) => {
  let page = await device.open();
  await signIn(page, 'amira');
  await openEvent(page, 'Soup at the market');
  await page.getByLabel('Description').fill('Ask for bread.');
  await button(page, /^Location/).click();
  await page.getByPlaceholder('Search').filter({ visible: true }).fill('The old mill');
  await button(page, /^Use/).click();
  await expect(button(page, /The old mill/)).toBeVisible();
  await waitUntilSaved(page, 'The old mill');
  await device.kill();

  // Another user changes the title, which was not edited in this form.
  const items = sandbox.state().plans.flatMap(({ PlanItems }) => PlanItems);
  const soup = items.find(({ Title }) => Title === 'Soup at the market');
  if (soup) soup.Title = 'Stew at the market';
  page = await device.open();
  await page.goto('/');
  await openEvent(page, 'Stew at the market');
  await expect(restoredNotice(page)).toBeVisible();
  await expect(page.getByLabel('Title*')).toHaveValue('Stew at the market');
  await expect(page.getByLabel('Description')).toHaveValue('Ask for bread.');
  const saveRequest = page.waitForRequest((request) => request.method() === 'PUT');
  await button(page, 'Save').click();
  const sentFields = (await saveRequest).postDataJSON();
  expect(sentFields).toMatchObject({ Title: 'Stew at the market', Name: 'The old mill' });
  // The coordinates of the old location must not be sent together with the name of the new location.
  expect(sentFields).not.toHaveProperty('Latitude');
  await visibleText(page, 'Stew at the market').click();
  await expect(page.getByLabel('Description')).toHaveValue('Ask for bread.');
  await expect(restoredNotice(page)).toBeHidden();

  await page.goto('/');
  await openNewHub(page);
  await page.getByLabel('Hub description').fill('Chess on Thursdays');
  await page.getByLabel('From date').fill('2099-03-05');
  await waitUntilSaved(page, '2099-03-05');
  await device.kill();

  page = await device.open();
  await page.goto('/');
  await openAccounts(page);
  await page.getByText('Add new account').click();
  await enterCredentials(page, 'clara');
  await openNewHub(page);
  await expect(page.getByLabel('Hub description')).toHaveValue('');
  await button(page, 'Cancel').click();
  await openAccounts(page);
  await button(page, 'amira@maple.example').click();
  await expect(page.getByText('Switch account success')).toBeVisible();
  await openNewHub(page);
  await expect(page.getByLabel('Hub description')).toHaveValue('Chess on Thursdays');
  await button(page, 'Discard').click();
  await expect(page.getByLabel('Hub description')).toHaveValue('');
  await expect(page.getByLabel('From date')).toHaveValue('');

  await page.getByLabel('Hub name').fill('Draughts');
  await button(page, 'Cancel').click();
  await button(page, 'Create hub').click();
  await expect(page.getByLabel('Hub name')).toHaveValue('');
});
