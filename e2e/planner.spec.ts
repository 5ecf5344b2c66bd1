import type { Page } from '@playwright/test';
import { addDays } from 'date-fns/addDays';
import { format } from 'date-fns/format';
import { expect, goOffline, setVisibility, signIn, test, waitUntilSaved } from './fixtures';

const ONLY_VISIBLE = { visible: true };
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter(ONLY_VISIBLE).last();
const openPlanner = async (page: Page) => {
  await page.getByLabel('showDrawerIcon').filter(ONLY_VISIBLE).click();
  const toolsItem = page.getByText('Tools', { exact: true });
  if (await toolsItem.isVisible()) await toolsItem.click();
  await page.getByText('Planner', { exact: true }).click();
};

test("the schedule shows the day's classes even when the app is offline", async ({ page }) => {
  // This is a Wednesday. The sandbox has the same timetable every week, with classes on this weekday.
  await page.clock.setFixedTime(new Date('2027-03-03T10:00:00'));
  await signIn(page, 'amira');
  await expect(page.getByText('8:30 AM - 10:00 AM')).toBeVisible();
  await expect(page.getByText('Music')).toBeVisible();
  await waitUntilSaved(page, 'Music');

  await goOffline(page);
  await page.reload();
  await expect(page.getByText('Music')).toBeVisible();
  await page.getByLabel(/^Thursday, 4 March 2027/).click();
  await expect(page.getByText('Reading')).toBeVisible();
  await page.getByLabel('Next month').click();
  await expect(page.getByText(/This month is not on your device yet/)).toBeVisible();

  await page.context().setOffline(false);
  await expect(page.getByLabel(/^Friday, 2 April 2027, has entries/)).toBeVisible();
});

test('a plan that was created offline is sent with its events when the network is back', async ({
  page,
  sandbox,
}) => {
  await signIn(page, 'amira');
  await openPlanner(page);
  await expect(page.getByText('Two Days in the City')).toBeVisible();
  await goOffline(page);
  await expect(
    page.getByText('You are using the app in offline mode').filter(ONLY_VISIBLE),
  ).toBeVisible();

  await page.getByLabel('New Plan').click();
  await page.getByLabel('Planner name').fill('By the Sea');
  await page.getByLabel('From date').fill('2030-06-01');
  await page.getByLabel('To date').fill('2030-06-02');
  await button(page, 'Create').click();
  await page.getByText('Saturday, 1 June 2030').click();
  await button(page, 'Add Event').click();
  await page.getByLabel('Title*').fill('Shells and crabs');
  await button(page, /^Location/).click();
  await page.getByPlaceholder('Search').filter(ONLY_VISIBLE).fill('The long beach');
  await button(page, /^Use/).click();
  await page.getByLabel('Time (optional)').fill('14:30');
  await button(page, 'Add Event').click();
  await expect(page.getByText('2:30 PM')).toBeVisible();

  await page.context().setOffline(false);
  const findPlan = () => sandbox.state().plans.find(({ Name }) => Name === 'By the Sea');
  await expect
    .poll(() => findPlan()?.PlanItems)
    .toMatchObject([{ Title: 'Shells and crabs', Name: 'The long beach', Time: '14:30' }]);
  expect(findPlan()).toMatchObject({ StartDate: '2030-06-01T00:00:00Z' });
  await expect(page.getByText('Shells and crabs')).toBeVisible();
});

test('a plan that is thousands of years long by mistake can be opened and corrected', async ({
  page,
  sandbox,
}) => {
  const plan = sandbox.state().plans.find(({ Name }) => Name === 'Two Days in the City');
  const EndDate = plan?.EndDate ?? '';
  Object.assign(plan ?? {}, { EndDate: `9${EndDate.slice(1)}` });
  await signIn(page, 'amira');
  await openPlanner(page);
  await button(page, 'More actions for Two Days in the City').press('Enter');
  await button(page, 'Edit').click();
  await button(page, /^Day 1/).press('End');
  await expect(page.getByText(/^Day \d{6}/).last()).toBeInViewport();
  await page.keyboard.press('Home');
  await button(page, 'Edit plan').click();
  await page.getByLabel('To date').fill(EndDate.slice(0, 10));
  await button(page, 'Save').click();
  await expect(page.getByText(/^Day \d+$/)).toHaveText(['Day 1', 'Day 2']);
});

test('if a plan cannot be copied because the storage is full, the name entered for the copy is kept', async ({
  page,
  sandbox,
}) => {
  await signIn(page, 'amira');
  await openPlanner(page);
  await button(page, 'More actions for Two Days in the City').press('Enter');
  await button(page, 'Copy').click();
  const name = page.getByLabel('Name', { exact: true });
  await name.fill('Three Days');
  const devTools = await page.context().newCDPSession(page);
  const { origin } = sandbox;
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 10_000 });
  await name.press('Enter');
  await expect(page.getByText('Not saved')).toBeVisible();
  await devTools.send('Storage.overrideQuotaForOrigin', { origin });
  await name.press('Enter');
  await expect(button(page, /^Three Days/)).toBeVisible();
  await expect(name).toBeHidden();
});

test('closing the map of a day while the map is still moving causes no error', async ({ page }) => {
  const errors: Error[] = [];
  page.on('pageerror', (error) => errors.push(error));
  await signIn(page, 'amira');
  await openPlanner(page);
  await page.getByText('Two Days in the City').click();
  await page.getByText('Day 1', { exact: true }).click();
  await button(page, 'Show map').click();
  await page.locator('.leaflet-interactive').first().click();
  await expect(page.getByText('Train to the city').filter(ONLY_VISIBLE)).toBeVisible();
  await page.mouse.wheel(0, -300);
  await page.goBack();
  await expect(button(page, 'Show map')).toBeVisible();
  // Wait as long as the animation of the map would have lasted.
  await page.waitForTimeout(500);
  expect(errors).toEqual([]);
});

test('at midnight, the schedule and the planner switch to the new day', async ({ page }) => {
  const evening = new Date().setHours(23, 58);
  await page.clock.install({ time: evening });
  await signIn(page, 'amira');
  const dayButton = (days: number) =>
    page.getByLabel(format(addDays(evening, days), 'EEEE, d MMMM yyyy')).filter(ONLY_VISIBLE);
  const expectSelected = (days: number) =>
    expect(dayButton(days)).toHaveAttribute('aria-pressed', 'true');
  /** Returns a neighbouring day in the same month, because the page shows only one month. */
  const neighbourOf = (days: number) =>
    addDays(evening, days).getDate() > 1 ? days - 1 : days + 1;
  await expectSelected(0);
  await page.clock.fastForward('03:00');
  await expectSelected(1);
  await dayButton(neighbourOf(1)).click();
  await setVisibility(page, 'hidden');
  await setVisibility(page, 'visible');
  await expectSelected(neighbourOf(1));

  await openPlanner(page);
  const plans = page.getByText(/^Project Week|SCHEDULE$/).filter(ONLY_VISIBLE);
  const [current, upcoming, past] = ['CURRENT SCHEDULE', 'UPCOMING SCHEDULE', 'PAST SCHEDULE'];
  await expect(plans).toHaveText([current, /^Project Week/, upcoming, past]);
  await setVisibility(page, 'hidden');
  await page.clock.setSystemTime(addDays(evening, 2));
  await setVisibility(page, 'visible');
  await expect(plans).toHaveText([current, upcoming, past, /^Project Week/]);

  // If the app was in the background at midnight, the schedule shows the new day. If the app was open, the day that the
  // user has selected stays selected.
  await page.goBack();
  await expectSelected(2);
  const selectedDay = neighbourOf(2);
  await dayButton(selectedDay).click();
  await openPlanner(page);
  await page.getByLabel('New Plan').click();
  await page.clock.fastForward('03:00');
  const today = format(addDays(evening, 3), 'yyyy-MM-dd');
  await expect(page.getByLabel('From date')).toHaveAttribute('min', today);
  await page.goBack();
  await page.goBack();
  await expectSelected(selectedDay);
});
