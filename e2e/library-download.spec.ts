import type { Page } from '@playwright/test';
import { expect, signIn, test, waitUntilCached } from './journey';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
const LESSON = /^The Botanic Garden/;
const DOWNLOADED = 'Learning experience downloaded.';

test('an interrupted download continues after a restart, and the lesson then opens offline', async ({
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

  // The request for the video gets no reply. The files before it are downloaded when the browser is killed.
  sandbox.fail({ path: '/assets/le/pond.mp4', kind: 'silent' });
  const requested = page.waitForRequest(/pond\.mp4/);
  await button(page, LESSON).press('ArrowLeft');
  await button(page, 'Download').press('Enter');
  await requested;
  await device.kill();

  sandbox.heal();
  const fetched: string[] = [];
  const next = await device.open();
  next.on('request', (request) => fetched.push(new URL(request.url()).pathname));
  await next.goto('/');
  await expect(next.getByText(DOWNLOADED)).toBeVisible();
  expect(fetched).toContain('/assets/le/pond.mp4');
  expect(fetched).not.toContain('/assets/le/birdsong.mp3');

  await waitUntilCached(next);
  sandbox.fail({ path: '.', kind: 'none' });
  await next.reload();
  await button(next, 'Holiday').click();
  await button(next, LESSON).click();
  await next.getByLabel('4Pin').click();
  await button(next, 'Play video').click();
  const film = next.locator('video').filter({ visible: true });
  await expect
    .poll(() => film.evaluate((video: HTMLVideoElement) => video.duration))
    .toBeGreaterThan(0);
});
