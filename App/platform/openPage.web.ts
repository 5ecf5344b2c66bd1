/**
 * Shows a web page beside the app: in a tab of its own, which learns nothing of this one. Long after the last press the
 * browser opens none: then the page comes in this tab, and "back" leads to the app.
 */
export async function openPage(address: string): Promise<unknown> {
  if (navigator.userActivation?.isActive === false) return window.location.assign(address);
  return window.open(address, '_blank', 'noopener,noreferrer');
}
