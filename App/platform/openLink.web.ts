import { checkLink } from './allowedLink';

const APP_SCHEME = 'tiro-app://';

/**
 * Waits for up to a second, because backButton.web.ts may still be removing the entry of a closed page from the
 * browser's history. For this, the browser goes one step back, which would cancel the loading of a website in this tab.
 */
const waitForHistory = () =>
  new Promise<void>((resolve) => {
    window.addEventListener('popstate', () => setTimeout(resolve), { once: true });
    setTimeout(resolve, 1000);
  });

/**
 * Throws if the link's scheme is not allowed. Websites open in a new tab, from which they can't access the app's tab.
 * Browsers allow a new tab only shortly after a press. Later, the website replaces the app in this tab.
 */
export async function openLink(link: string): Promise<unknown> {
  checkLink(link);
  if (/^https?:/i.test(link)) {
    if (navigator.userActivation?.isActive !== false)
      return window.open(link, '_blank', 'noopener,noreferrer');
    await waitForHistory();
  }
  if (link.startsWith(APP_SCHEME)) window.location.hash = `/${link.slice(APP_SCHEME.length)}`;
  else window.location.assign(link);
  return undefined;
}
