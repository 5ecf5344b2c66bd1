/** Shows a web page beside the app: in a tab of its own, which learns nothing of this one. */
export const openPage = async (address: string): Promise<unknown> =>
  window.open(address, '_blank', 'noopener,noreferrer');
