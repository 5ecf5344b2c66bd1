// Links come in the page's address: `#/le/12/34`, or a whole `tiro-app://…` text as a value of its query.
const SCHEME = 'tiro-app://';
const WAITING = 'link';

/** Kept beside the address, which changes with every step back, and across a reload of the sign-in page. */
export const holdLink = (link: string) => window.sessionStorage.setItem(WAITING, link);

/** Answers whether there was one. */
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

/** The newest link that was not taken yet. */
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
