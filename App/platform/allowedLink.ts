/** Matches links that are safe to open. Links with other schemes could run a script, open a file or start an app. */
export const ALLOWED_LINK = /^(?:https?|mailto|tel|sms|tiro-app):/i;

export function checkLink(address: string) {
  if (!ALLOWED_LINK.test(address)) throw new Error(`Not a link: ${address.slice(0, 40)}`);
}
