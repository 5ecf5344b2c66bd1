import { checkLink } from './linkAddress';

const OWN = 'tiro-app://';

/** A page of the app that has just closed takes its entry out of the history: until then no way leads out of this tab. */
const historySettles = () =>
  new Promise<void>((resolve) => {
    window.addEventListener('popstate', () => setTimeout(resolve), { once: true });
    setTimeout(resolve, 1000);
  });

/**
 * Hands a link to whatever opens its kind: a tab that learns nothing of this one, the mail or phone app, or this app itself.
 * Long after the last press the browser opens no tab: then the page comes in this one, and "back" leads to the app.
 */
export async function openLink(address: string): Promise<unknown> {
  checkLink(address);
  if (/^https?:/i.test(address)) {
    if (navigator.userActivation?.isActive !== false)
      return window.open(address, '_blank', 'noopener,noreferrer');
    await historySettles();
  }
  if (address.startsWith(OWN)) window.location.hash = `/${address.slice(OWN.length)}`;
  else window.location.assign(address);
  return undefined;
}
