import { openPage } from './openPage';

const OWN = 'tiro-app://';

/** Hands a link to whatever opens its kind: a tab of its own, the mail or phone app, or this app itself. */
export async function openLink(address: string): Promise<unknown> {
  if (/^https?:/i.test(address)) return openPage(address);
  if (address.startsWith(OWN)) window.location.hash = `/${address.slice(OWN.length)}`;
  else window.location.assign(address);
  return undefined;
}
