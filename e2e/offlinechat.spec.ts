import type { Browser, Page } from '@playwright/test';
import { type FakeBluetoothDevice, fakeBluetooth } from '../App/testing/fakeBluetooth';
import { expect, goOffline, signIn, test, waitUntilSaved } from './fixtures';
import { createPageChecker } from './pageChecker';

const PUBLIC_TAB = 'Messages to everyone';

/**
 * Adds a simulated Bluetooth kit to the page, which passes all calls to `device` in the test's process. The app uses
 * this kit because its settings contain the kit's name, `testMeshKit`.
 */
async function addBluetoothKit(page: Page, device: FakeBluetoothDevice) {
  await page.exposeFunction('callKit', (name: keyof FakeBluetoothDevice, args: unknown[]) =>
    (device[name] as (...given: unknown[]) => unknown)(...args),
  );
  device.listen(({ name, event }) => {
    // Ignore the error if the page is being closed.
    page
      .evaluate((bluetoothEvent) => Reflect.get(window, 'dispatchKitEvent')?.(bluetoothEvent), {
        name,
        event,
      })
      .catch(() => {});
  });
  await page.addInitScript(() => {
    const listeners = new Set<{ name: string; listener: (event: unknown) => void }>();
    const addListener = (name: string, listener: (event: unknown) => void) => {
      const entry = { name, listener };
      listeners.add(entry);
      return { remove: () => listeners.delete(entry) };
    };
    const callKit = (name: string, args: unknown[]) => Reflect.get(window, 'callKit')(name, args);
    Object.assign(window, {
      dispatchKitEvent: ({ name, event }: { name: string; event: unknown }) => {
        for (const each of listeners) if (each.name === name) each.listener(event);
      },
      testMeshKit: new Proxy(
        { addListener },
        {
          get: (kit, name: string) =>
            name === 'addListener' ? kit.addListener : (...args: unknown[]) => callKit(name, args),
        },
      ),
    });
  });
}

async function openChat(page: Page) {
  await page.getByLabel('showDrawerIcon').click();
  await page.getByLabel('toolsSubmenu').click();
  await page.getByLabel('bluetoothChat').click();
}

async function openPhone(
  browser: Browser,
  baseURL: string | undefined,
  name: string,
  kit: FakeBluetoothDevice,
) {
  const context = await browser.newContext({ baseURL });
  const page = await context.newPage();
  await addBluetoothKit(page, kit);
  await signIn(page, name);
  await openChat(page);
  return page;
}

async function sendMessage(page: Page, text: string) {
  await page.getByLabel('Type your message here').fill(text);
  await page.getByRole('button', { name: 'Send' }).click();
}

test('two phones without a network can chat with each other, and keep their messages after a restart', async ({
  browser,
  baseURL,
}, info) => {
  test.slow(); // two apps are running
  const bluetooth = fakeBluetooth();
  const clarasDevice = bluetooth.device('clara');
  const mateo = await openPhone(browser, baseURL, 'mateo', bluetooth.device('mateo'));
  const clara = await openPhone(browser, baseURL, 'clara', clarasDevice);
  for (const page of [mateo, clara]) {
    await expect(page.getByLabel('Active users: 1')).toBeVisible();
    await goOffline(page);
  }

  await mateo.getByRole('tab', { name: PUBLIC_TAB }).click();
  await sendMessage(mateo, 'Who is on the hill?');
  await clara.getByRole('tab', { name: `${PUBLIC_TAB}, something new` }).click();
  await expect(clara.getByText('Who is on the hill?')).toBeVisible();
  const { checkPage, listProblems } = await createPageChecker(clara, info);
  await checkPage('public chat');
  await clara.getByLabel('Active users: 1').click();
  await checkPage('users nearby');
  await clara.goBack();

  // From the public chat, open a private chat with the author of the message.
  await clara.getByRole('button', { name: 'Mateo' }).click();
  await checkPage('user nearby');
  await clara.getByRole('button', { name: /^Chat with Mateo/ }).click();
  await sendMessage(clara, 'I am.');
  await expect(clara.getByLabel('Delivered')).toBeVisible();
  await checkPage('private chat');
  expect(listProblems()).toEqual([]);
  await mateo.getByRole('tab', { name: 'Personal messages, something new' }).click();
  await mateo.getByRole('button', { name: /^Clara.*1 unread/ }).click();
  await expect(mateo.getByText('I am.')).toBeVisible();

  await mateo.getByLabel('Type your message here').fill('Wait for me!');
  clarasDevice.setInRange(false);
  await expect(mateo.getByLabel('This user is currently offline')).toBeVisible();
  clarasDevice.setInRange(true);
  await mateo.getByRole('button', { name: 'Back', exact: true }).click();
  await mateo.getByRole('button', { name: /^Clara/ }).click();
  await mateo.getByRole('button', { name: 'Send' }).click();
  await expect(clara.getByText('Wait for me!')).toBeVisible();

  await waitUntilSaved(mateo, 'Wait for me!');
  await mateo.reload();
  await openChat(mateo);
  await mateo.getByRole('button', { name: /^Clara/ }).click();
  await expect(mateo.getByText('Wait for me!')).toBeVisible();
  await expect(mateo.getByText('I am.')).toBeVisible();
});

test('a long Bluetooth chat opens at its last message, and loads older messages when the user scrolls up', async ({
  browser,
  baseURL,
}) => {
  const bluetooth = fakeBluetooth();
  const otherDevice = bluetooth.device('talker');
  const page = await openPhone(browser, baseURL, 'mateo', bluetooth.device('mateo'));
  otherDevice.start();
  await expect(page.getByLabel('Active users: 1')).toBeVisible();
  for (let number = 1; number <= 60; number += 1) {
    await otherDevice.sendBroadcastMessage(`Message ${number}.`, 'talker@maple.example');
  }
  await page.getByRole('tab', { name: PUBLIC_TAB }).click();
  await expect(page.getByText('Message 60.')).toBeInViewport();
  await expect(page.getByText('Message 1.', { exact: true })).toHaveCount(0);
  await page.getByText('Message 60.').hover();
  await expect(async () => {
    await page.mouse.wheel(0, -2000);
    await expect(page.getByText('Message 1.', { exact: true })).toBeInViewport({ timeout: 500 });
  }).toPass();
  await sendMessage(page, 'So much!');
  await expect(page.getByText('So much!')).toBeInViewport();
});

test('in a browser, the page of the Bluetooth chat says that this chat needs the app on a phone', async ({
  page,
}) => {
  await signIn(page, 'mateo');
  await openChat(page);
  await expect(page.getByText('Bluetooth chat needs the app on a phone')).toBeVisible();
});
