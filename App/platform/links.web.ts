// In a browser, a link that opens a page of the app is part of the browser's URL: either after "#" (`#/le/12/34`), or
// as the value of any query parameter (`?link=tiro-app://le/12/34`).
const SCHEME = 'tiro-app://';
const LINK_KEY = 'link';

/** Makes the next `takeAppLink` return this link, also after a reload of the page. */
export const putAppLinkBack = (link: string) => window.sessionStorage.setItem(LINK_KEY, link);

/** Moves the app link from the browser's URL to the session storage. Returns false if the URL contains no such link. */
function moveLinkToStorage(pageUrl: string) {
  const { pathname, hash, searchParams } = new URL(pageUrl);
  const [name, value] = [...searchParams].find(([, text]) => text.startsWith(SCHEME)) ?? [];
  const link = hash.startsWith('#/') ? SCHEME + hash.slice(2) : value;
  if (!link) return false;
  putAppLinkBack(link);
  if (name) searchParams.delete(name);
  const query = searchParams.size ? `?${searchParams}` : '';
  window.history.replaceState(window.history.state, '', pathname + query);
  return true;
}

/** Returns the newest link that has opened the app; undefined if there is none. Returns each link only once. */
export async function takeAppLink(): Promise<string | undefined> {
  moveLinkToStorage(window.location.href);
  const link = window.sessionStorage.getItem(LINK_KEY) ?? undefined;
  window.sessionStorage.removeItem(LINK_KEY);
  return link;
}

export function onAppLink(listener: () => void): () => void {
  const onHashChange = ({ newURL }: HashChangeEvent) => {
    if (moveLinkToStorage(newURL)) listener();
  };
  moveLinkToStorage(window.location.href);
  window.addEventListener('hashchange', onHashChange);
  return () => window.removeEventListener('hashchange', onHashChange);
}
