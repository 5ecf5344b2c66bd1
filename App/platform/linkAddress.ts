/**
 * What may be opened, wherever an address comes from. A system opens much else, with the app's rights: scripts, files, other
 * apps.
 */
export const LINK_ADDRESS = /^(?:https?|mailto|tel|sms|tiro-app):/i;

export function checkLink(address: string) {
  if (!LINK_ADDRESS.test(address)) throw new Error(`Not a link: ${address.slice(0, 40)}`);
}
