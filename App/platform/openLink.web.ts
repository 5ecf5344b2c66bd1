import { checkLink } from './allowedLink';

const APP_SCHEME = 'tiro-app://';

/**
 * Waits until a page that has just closed is removed from the browser's history (backButton.web.ts). Until then, that
 * step back would cancel the opening of a link in this tab.
 */
const waitForHistory = () =>
  new Promise<void>((resolve) => {
    window.addEventListener('popstate', () => setTimeout(resolve), { once: true });
    setTimeout(resolve, 1000);
  });

/**
 * Throws if the link's scheme is not allowed. Websites open in a new tab, without access to this one. But browsers
 * allow a new tab only shortly after a press. Later, the website replaces the app in this tab.
 */
export async function openLink(address: string): Promise<unknown> {
  checkLink(address);
  if (/^https?:/i.test(address)) {
    if (navigator.userActivation?.isActive !== false)
      return window.open(address, '_blank', 'noopener,noreferrer');
    await waitForHistory();
  }
  if (address.startsWith(APP_SCHEME)) window.location.hash = `/${address.slice(APP_SCHEME.length)}`;
  else window.location.assign(address);
  return undefined;
}
