/** Matches links that are safe to open. Links with other schemes could run a script, open a file or start an app. */
export const ALLOWED_LINK = /^(?:https?|mailto|tel|sms|tiro-app):/i;

export function checkLink(link: string) {
  if (!ALLOWED_LINK.test(link)) throw new Error(`Not a link: ${link.slice(0, 40)}`);
}
