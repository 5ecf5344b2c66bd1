// In a browser, links are part of the page's URL: either `#/le/12/34`, or `tiro-app://…` as the value of any parameter.
const SCHEME = 'tiro-app://';
const WAITING = 'link';

/** Makes `takeLink` return this link. In the session storage it survives a reload, for example of the sign-in page. */
export const holdLink = (link: string) => window.sessionStorage.setItem(WAITING, link);

/** Moves the link from the page's URL to the session storage. Returns false if the URL contains none. */
function keepLink(address: string) {
  const { pathname, hash, searchParams } = new URL(address);
  const [name, value] = [...searchParams].find(([, text]) => text.startsWith(SCHEME)) ?? [];
  const link = hash.startsWith('#/') ? SCHEME + hash.slice(2) : value;
  if (!link) return false;
  holdLink(link);
  if (name) searchParams.delete(name);
  const rest = searchParams.size ? `?${searchParams}` : '';
  window.history.replaceState(window.history.state, '', pathname + rest);
  return true;
}

/** Returns the newest link. Each link is returned only once. */
export async function takeLink(): Promise<string | undefined> {
  keepLink(window.location.href);
  const link = window.sessionStorage.getItem(WAITING) ?? undefined;
  window.sessionStorage.removeItem(WAITING);
  return link;
}

export function onLink(listener: () => void): () => void {
  const changed = ({ newURL }: HashChangeEvent) => {
    if (keepLink(newURL)) listener();
  };
  keepLink(window.location.href);
  window.addEventListener('hashchange', changed);
  return () => window.removeEventListener('hashchange', changed);
}
