// Links come in the page's address: `#/le/12/34`, or a whole `tiro-app://…` text as a value of its query.
const SCHEME = 'tiro-app://';

/** The link stays in the address until it is taken, so that it outlives a reload of the sign-in page. */
export async function takeLink(): Promise<string | undefined> {
  const { pathname, hash, search } = window.location;
  const query = new URLSearchParams(search);
  const [name, value] = [...query].find(([, text]) => text.startsWith(SCHEME)) ?? [];
  const link = hash.startsWith('#/') ? SCHEME + hash.slice(2) : value;
  if (link) {
    if (name) query.delete(name);
    const rest = query.size ? `?${query}` : '';
    window.history.replaceState(window.history.state, '', pathname + rest);
  }
  return link;
}

export function onLink(listener: () => void): () => void {
  window.addEventListener('hashchange', listener);
  return () => window.removeEventListener('hashchange', listener);
}

export const takeLaunchNotification = (): Record<string, unknown> | undefined => undefined;
