import type { Locator, Page } from '@playwright/test';
import { expect, goOffline, signIn, test } from './fixtures';

/** Returns only visible cards, because the pages below the top one stay in the document. */
const cards = (page: Page, name = /./) =>
  page.getByLabel(/^\d+-\d+LE$/).filter({ hasText: name, visible: true });
const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
const visibleHeading = (page: Page, name: string) =>
  page.getByRole('heading', { name, exact: true }).filter({ visible: true });

async function search(page: Page, text: string) {
  await page.getByLabel('searchTxt').fill(text);
  await page.getByLabel('searchTxt').press('Enter');
}

test('a library with 250 lessons can be scrolled to its end, searched and filtered', async ({
  page,
  sandbox,
}) => {
  const requestedOffsets: string[] = [];
  page.on('request', (request) => {
    const [, offset] = /GetLEsNotConnectedToCategory\/(\d+)/.exec(request.url()) ?? [];
    if (offset) requestedOffsets.push(offset);
  });
  await signIn(page, 'clara');
  await expect(cards(page, /First Look at Clouds/)).toBeVisible();

  const scrollTo = async (target: Locator) => {
    await page.mouse.move(200, 500);
    await expect(async () => {
      await page.mouse.wheel(0, 4000);
      await expect(target).toBeInViewport({ timeout: 100 });
    }).toPass();
  };
  sandbox.fail({ path: '/GetLEsNotConnectedToCategory/200', kind: 'status', times: 1 });
  await scrollTo(button(page, 'Try again'));
  await button(page, 'Try again').click();
  await scrollTo(page.getByText('You have reached the bottom of this page.'));
  expect(requestedOffsets).toEqual(['0', '100', '200', '200']);
  // Only cards near the visible part are rendered. In the document, they must have the same order as on the screen,
  // because the Tab key moves the focus in this order.
  expect(await cards(page).count()).toBeLessThan(40);
  const cardPositions = () =>
    cards(page).evaluateAll((all) => all.map((card) => card.getBoundingClientRect().top));
  await expect
    .poll(async () => {
      const positions = await cardPositions();
      return positions.toSorted((one, other) => one - other).join() === positions.join();
    })
    .toBe(true);

  await search(page, 'moths');
  await expect(cards(page).first()).toContainText('Moths');
  await button(page, 'Clear').click();
  await expect(cards(page, /First Look at Clouds/)).toBeVisible();

  await page.getByLabel('searchBtn').click();
  await page.getByLabel('Select a subject').selectOption('Mathematics');
  await page.getByLabel('filterBtn').click();
  await expect(cards(page, /First Look at Clouds/)).toBeHidden();
  await expect(cards(page).first()).toContainText('Mathematics');
  await page.getByText('Press to Clear').click();
  await expect(cards(page, /First Look at Clouds/)).toBeVisible();
});

test('a search that was entered offline also applies after the reconnect', async ({ page }) => {
  await signIn(page, 'clara');
  await expect(cards(page, /First Look at Clouds/)).toBeVisible();
  await goOffline(page);
  await expect(page.getByText('You are using the app in offline mode')).toBeVisible();
  await search(page, 'Ships');
  await expect(cards(page, /First Look at Clouds/)).toBeHidden();
  await expect(cards(page).first()).toContainText('Ships');
  const reply = page.waitForResponse(/\/learningexps\/library\/0\/100\/ships/);
  await page.context().setOffline(false);
  await reply;
  await expect(cards(page).first()).toContainText('Ships');
  await expect(cards(page, /First Look at Clouds/)).toBeHidden();
});

test('a folder of lessons can be created, filled, renamed and deleted', async ({ page }) => {
  await signIn(page, 'mateo');
  await button(page, 'Add').click();
  await page.getByText('Create new Folder').click();
  const name = page.getByPlaceholder('Type folder name');
  await name.fill('music');
  await name.press('Enter');
  await expect(page.getByText('Folder name already existed.')).toBeVisible();
  await expect(name).toHaveValue('music');
  await name.fill('Rivers');
  await button(page, 'Create').click();

  // The left arrow key shows the same actions as a swipe on a touch screen.
  await page.getByRole('button', { name: /^The Water Cycle/ }).press('ArrowLeft');
  await button(page, 'Move').press('Enter');
  await button(page, 'Rivers').click();
  await button(page, 'Move here').click();
  await expect(visibleHeading(page, 'Library').first()).toBeVisible();
  await expect(cards(page, /The Botanic Garden/)).toBeVisible();
  await expect(cards(page, /The Water Cycle/)).toBeHidden();

  await button(page, 'Rivers').click();
  await expect(cards(page, /The Water Cycle/)).toBeVisible();
  await button(page, 'Rename folder').click();
  await name.fill('Water');
  await button(page, 'Save').click();
  await expect(visibleHeading(page, 'Water').first()).toBeVisible();

  await button(page, 'Delete folder').click();
  await button(page, 'Confirm').click();
  await expect(cards(page, /The Water Cycle/)).toBeVisible();
  await expect(button(page, 'Rivers')).toBeHidden();
  await expect(button(page, 'Water')).toBeHidden();
});

test('the library keeps its scroll position when a lesson is moved to a folder', async ({
  page,
}) => {
  await signIn(page, 'clara');
  await button(page, 'Add').click();
  await page.getByText('Create new Folder').click();
  await page.getByPlaceholder('Type folder name').fill('Sorted');
  await button(page, 'Create').click();
  const [movedCard, nextCard] = [
    cards(page, /Questions about Ships/),
    cards(page, /Questions about Choirs/),
  ];
  await page.mouse.move(200, 500);
  await expect(async () => {
    await page.mouse.wheel(0, 500);
    await expect(movedCard).toBeInViewport({ timeout: 100 });
  }).toPass({ intervals: [50] });
  await button(page, 'Select').click();
  await movedCard.click();
  await button(page, 'Move to a folder').click();
  await button(page, 'Sorted').click();
  await button(page, 'Move here').click();
  await expect(nextCard).toBeInViewport();
  await expect(movedCard).toHaveCount(0);
});

test('a search in a folder is cleared when another folder is opened', async ({ page, sandbox }) => {
  await signIn(page, 'mateo');
  const lesson = cards(page, /Seed/);
  const searchField = page.getByLabel('searchTxt').filter({ visible: true });
  const searchWithoutResults = async (text: string) => {
    await searchField.fill(text);
    await searchField.press('Enter');
    await expect(lesson).toHaveCount(0);
  };
  await button(page, 'Science').click();
  await expect(lesson).toBeVisible();

  await searchWithoutResults('experiments');
  sandbox.fail({ path: '/getlesconnectedtocategory', kind: 'status', status: 500, times: 1 });
  await button(page, 'Experiments').click();
  await expect(page.getByText('Unable to retrieve contents of folder.')).toBeVisible();
  await expect(lesson).toBeVisible();

  await searchWithoutResults('nothing like it');
  await button(page, 'Home').click();
  await expect(button(page, 'Science')).toBeVisible();
  await expect(searchField).toHaveValue('');
});

test('swiping the card of a lesson, with a finger or a mouse, shows buttons such as "Download"', async ({
  browser,
  sandbox,
  viewport,
}) => {
  const context = await browser.newContext({ baseURL: sandbox.origin, viewport, hasTouch: true });
  const page = await context.newPage();
  await signIn(page, 'mateo');
  const [from, to] = [330, 100];
  const middleYOf = async (name: RegExp) => {
    const { y, height } = (await cards(page, name).boundingBox()) ?? { y: 0, height: 0 };
    return y + height / 2;
  };

  const devTools = await context.newCDPSession(page);
  const y = await middleYOf(/The Water Cycle/);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    devTools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: x === undefined ? [] : [{ x, y }],
    });
  await touch('touchStart', from);
  for (let x = from; x > to; x -= 30) await touch('touchMove', x);
  await touch('touchEnd');
  await expect(button(page, 'Download')).toBeVisible();

  const otherY = await middleYOf(/The Botanic Garden/);
  await page.mouse.move(from, otherY);
  await page.mouse.down();
  await page.mouse.move(to, otherY, { steps: 5 });
  await page.mouse.up();
  // Only one card at a time shows its actions. A swipe must not open the lesson.
  await expect(button(page, 'Close')).toHaveCount(1);
  await button(page, 'Download').click();
  await expect(cards(page, /The Botanic Garden/)).toBeVisible();
  await context.close();
});

test('on touch screens, the title on the card of a lesson does not overlap the button "More actions"', async ({
  browser,
  sandbox,
}) => {
  const context = await browser.newContext({
    baseURL: sandbox.origin,
    isMobile: true,
    hasTouch: true,
  });
  const page = await context.newPage();
  await signIn(page, 'mateo');
  const cardTitle = cards(page).getByText('The Water Cycle', { exact: true });
  const moreButton = button(page, 'More actions for The Water Cycle').locator('div');
  const boxOf = async (locator: Locator) => (await locator.boundingBox()) ?? { x: NaN, width: NaN };
  for (const width of [390, 820]) {
    await page.setViewportSize({ width, height: 800 });
    await expect(async () => {
      const [title, buttonBox] = [await boxOf(cardTitle), await boxOf(moreButton)];
      expect(title.x + title.width).toBeLessThanOrEqual(buttonBox.x);
    }).toPass();
  }
  await context.close();
});

test('if the library cannot be loaded, an error is shown, and "Try again" loads the library', async ({
  page,
  sandbox,
}) => {
  sandbox.fail({ path: '/GetLEsNotConnectedToCategory', kind: 'status', status: 500 });
  await signIn(page, 'mateo');
  await expect(page.getByText('Something went wrong. Please try again later.')).toBeVisible();
  sandbox.heal();
  await button(page, 'Try again').click();
  await cards(page, /The Water Cycle/).click();
  await expect(visibleHeading(page, 'The Water Cycle')).toBeVisible();
  await page.goBack();

  // Neither the old list nor the saved lesson must look like the result of a filter that could not be applied.
  sandbox.fail({ path: '/learningexps/library', kind: 'status', status: 500 });
  await page.getByLabel('searchBtn').click();
  await page.getByLabel('Select a subject').selectOption('Mathematics');
  await page.getByLabel('filterBtn').click();
  await expect(button(page, 'Try again')).toBeVisible();
  await expect(cards(page)).toHaveCount(0);
  sandbox.heal();
  await button(page, 'Try again').click();
  await expect(cards(page).first()).toContainText('Mathematics');
});
