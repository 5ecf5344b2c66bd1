import type { Page } from '@playwright/test';
import { expect, signIn, test, waitUntilCached } from './fixtures';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
const LESSON = /^The Botanic Garden/;
const DOWNLOADED_MESSAGE = 'Learning experience downloaded.';

test('an interrupted download of a lesson continues after a restart of the app', async ({
  device,
  sandbox,
}) => {
  const page = await device.open();
  await signIn(page, 'mateo');
  await button(page, LESSON).press('ArrowLeft');
  await button(page, 'Move').press('Enter');
  await button(page, 'Holiday').click();
  await button(page, 'Move here').click();
  await button(page, 'Holiday').click();

  // The request for the video gets no reply. When the browser is killed, only the files before the video are
  // downloaded.
  sandbox.fail({ path: '/assets/le/pond.mp4', kind: 'silent' });
  const videoRequest = page.waitForRequest(/pond\.mp4/);
  await button(page, LESSON).press('ArrowLeft');
  await button(page, 'Download').press('Enter');
  await videoRequest;
  await device.kill();

  sandbox.heal();
  const requestedPaths: string[] = [];
  const restartedPage = await device.open();
  restartedPage.on('request', (request) => requestedPaths.push(new URL(request.url()).pathname));
  await restartedPage.goto('/');
  await expect(restartedPage.getByText(DOWNLOADED_MESSAGE)).toBeVisible();
  expect(requestedPaths).toContain('/assets/le/pond.mp4');
  expect(requestedPaths).not.toContain('/assets/le/birdsong.mp3');

  // This lesson has only two files, which are on the device already: its cover, which the list shows, and the educator's
  // portrait, which came with the first lesson.
  const waterCycle = button(restartedPage, /^The Water Cycle/);
  await expect(restartedPage.getByText(DOWNLOADED_MESSAGE)).toBeHidden();
  await waterCycle.press('ArrowLeft');
  await button(restartedPage, 'Download').press('Enter');
  await expect(restartedPage.getByText(DOWNLOADED_MESSAGE)).toBeVisible();
  await expect(waterCycle).toHaveAccessibleName(/on this device/);
  await expect(waterCycle).not.toHaveAccessibleName(/downloading/);

  // The downloaded lesson can now be opened offline.
  await waitUntilCached(restartedPage);
  sandbox.fail({ path: '.', kind: 'none' });
  await restartedPage.reload();
  await button(restartedPage, 'Holiday').click();
  await button(restartedPage, LESSON).click();
  await restartedPage.getByLabel('4Pin').click();
  await button(restartedPage, 'Play video').click();
  const film = restartedPage.locator('video').filter({ visible: true });
  await expect
    .poll(() => film.evaluate((video: HTMLVideoElement) => video.duration))
    .toBeGreaterThan(0);
});
