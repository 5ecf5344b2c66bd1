// Tests in Firefox that answers are saved. The test controls Firefox directly with the protocol WebDriver BiDi, so that
// no further package is needed.
import { spawn } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { PASSWORD } from '../sandbox/sample/people';
import { findBrowser } from '../scripts/browser';
import { expect, test } from './fixtures';

const FIREFOX = findBrowser('FIREFOX');

/** Code that runs in the page. Returns the last visible control whose name begins with `name`. */
const FIND_CONTROL = `(name) => [...document.querySelectorAll('button, input, textarea, [tabindex="0"]')].findLast((each) =>
  (each.getAttribute('aria-label') ?? each.textContent).startsWith(name) && !each.closest('[inert], [aria-hidden=true]') &&
  each.checkVisibility({ opacityProperty: true, visibilityProperty: true }))`;

/**
 * Code that runs in the page. Selects a photo as soon as the app opens a file dialog, because WebDriver BiDi closes
 * real file dialogs. Also simulates a recent press by the user (`userActivation`), without which the app opens no file
 * dialog.
 */
const SELECT_PHOTO = `Object.defineProperty(navigator, 'userActivation', { value: { isActive: true } });
HTMLInputElement.prototype.click = async function () {
  const photo = await (await fetch('/assets/le/leaf.png')).blob();
  const selectedFiles = new DataTransfer();
  selectedFiles.items.add(new File([photo], 'leaf.png', { type: photo.type }));
  this.files = selectedFiles.files;
  this.dispatchEvent(new Event('change'));
}`;

type CommandResult = {
  contexts?: { context: string }[];
  result?: { value?: unknown };
  exceptionDetails?: { text: string };
};
type BrowserMessage = { id: number; result?: CommandResult; message?: string };

async function startFirefox(profile: string) {
  mkdirSync(profile, { recursive: true });
  const args = ['--headless', '--no-remote', '--remote-debugging-port=0', '--profile', profile];
  // If the tests run as root, Firefox only starts if its home folder belongs to root, too.
  const env = { ...process.env, HOME: profile };
  const browser = spawn(FIREFOX ?? '', args, { env, stdio: ['ignore', 'ignore', 'pipe'] });
  const exited = new Promise((done) => browser.once('exit', done));
  const address = await new Promise<string>((resolve) => {
    let output = '';
    browser.stderr.on('data', (text) => {
      output += text;
      const [, socketAddress] = /BiDi listening on (ws:\S+)/.exec(output) ?? [];
      if (socketAddress) resolve(socketAddress);
    });
  });
  const socket = new WebSocket(`${address}/session`);
  await new Promise((open) => socket.addEventListener('open', open));
  const replyHandlers: ((message: BrowserMessage) => void)[] = [];
  socket.addEventListener('message', ({ data }) => {
    const message: BrowserMessage = JSON.parse(String(data));
    replyHandlers[message.id]?.(message);
  });
  const sendCommand = (method: string, params: object) =>
    new Promise<CommandResult>((resolve, reject) => {
      const handleReply = ({ result, message }: BrowserMessage) =>
        result ? resolve(result) : reject(new Error(`${method}: ${message}`));
      socket.send(JSON.stringify({ id: replyHandlers.push(handleReply) - 1, method, params }));
    });
  await sendCommand('session.new', { capabilities: {} });
  const context = (await sendCommand('browsingContext.getTree', {})).contexts?.[0]?.context;
  const evaluate = async (expression: string) => {
    const options = { target: { context }, awaitPromise: true };
    const { result, exceptionDetails } = await sendCommand('script.evaluate', {
      expression,
      ...options,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.text);
    return result?.value;
  };
  const poll = (expression: string) => expect.poll(() => evaluate(expression));
  /** Waits for a control, and calls one of its methods. */
  const callOnControl = async (name: string, action: string) => {
    const control = `(${FIND_CONTROL})(${JSON.stringify(name)})`;
    await poll(`!!${control}`).toBe(true);
    await evaluate(`${control}.${action}`);
  };
  return {
    poll,
    evaluate,
    open: (url: string) =>
      sendCommand('browsingContext.navigate', { context, url, wait: 'complete' }),
    press: async (...names: string[]) => {
      for (const name of names) {
        await callOnControl(name, 'click()');
        await new Promise((later) => setTimeout(later, 400)); // wait for the animation of the new page or dialog
      }
    },
    type: async (name: string, text: string) => {
      await callOnControl(name, 'focus()');
      const keys = Array.from(text).flatMap((value) =>
        ['keyDown', 'keyUp'].map((type) => ({ type, value })),
      );
      const actions = [{ type: 'key', id: 'keys', actions: keys }];
      await sendCommand('input.performActions', { context, actions });
    },
    kill: async () => {
      browser.kill('SIGKILL');
      await exited;
    },
  };
}

test('in Firefox, a draft answer with a photo can be opened offline after the browser was killed', async ({
  sandbox,
}, info) => {
  test.skip(!FIREFOX, 'There is no Firefox here.');
  const pathToQuestion = ['The Botanic Garden', 'Stop 5', 'Action'];
  const profile = info.outputPath('profile');
  let firefox = await startFirefox(profile);
  try {
    await firefox.open(sandbox.origin);
    await firefox.type('Email', 'mateo@maple.example');
    await firefox.type('Password', `${PASSWORD}\uE007`);
    await firefox.press(...pathToQuestion);
    await firefox.type('Your answer', 'Basil');
    await firefox.evaluate(SELECT_PHOTO);
    await firefox.press('Attach', 'Photo', 'Choose from Gallery...', 'Done');
    await firefox.poll(`!!(${FIND_CONTROL})('photo')`).toBe(true);
    await firefox.poll('!!navigator.serviceWorker.controller').toBe(true);
    await firefox.kill();

    sandbox.fail({ path: '.', kind: 'none' });
    firefox = await startFirefox(profile);
    await firefox.open(sandbox.origin);
    await firefox.press(...pathToQuestion);
    await firefox.poll(`!!(${FIND_CONTROL})('photo')`).toBe(true);
    await firefox.poll(`(${FIND_CONTROL})('Your answer').value`).toBe('Basil');
  } finally {
    await firefox.kill();
  }
});
