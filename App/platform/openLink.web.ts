import { checkLink } from './linkAddress';

const OWN = 'tiro-app://';

/**
 * Hands a link to whatever opens its kind: a tab that learns nothing of this one, the mail or phone app, or this app itself.
 * Long after the last press the browser opens no tab: then the page comes in this one, and "back" leads to the app.
 */
export async function openLink(address: string): Promise<unknown> {
  checkLink(address);
  const isTab = /^https?:/i.test(address) && navigator.userActivation?.isActive !== false;
  if (isTab) return window.open(address, '_blank', 'noopener,noreferrer');
  if (address.startsWith(OWN)) window.location.hash = `/${address.slice(OWN.length)}`;
  else window.location.assign(address);
  return undefined;
}
