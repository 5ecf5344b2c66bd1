import type { ProviderReply, ProviderRequest } from './signInProvider';

/** The provider redirects to this page (in public/), which sends its URL parameters to the app and closes itself. */
const RETURN_PAGE = '/signed-in.html';
const CHANNEL = 'signed-in';
const WINDOW_CHECK_INTERVAL_MS = 500;

let providerWindow: Window | null = null;

/**
 * Opens an empty window, into which `signInWithProvider` then loads the sign-in page. Call it directly in the press
 * handler, because browsers block a window that opens later.
 */
export function openProviderWindow(): void {
  if (providerWindow && !providerWindow.closed) providerWindow.focus();
  else providerWindow = window.open('', CHANNEL, 'popup,width=480,height=640');
}
export function closeProviderWindow(): void {
  providerWindow?.close();
  providerWindow = null;
}

/**
 * Waits for the URL parameters with which the provider replies. Returns null if the user closes the window. Ignores
 * replies with another `state`, because they belong to another sign-in.
 */
function waitForReply(state: string): Promise<URLSearchParams | null> {
  return new Promise((resolve) => {
    const channel = new BroadcastChannel(CHANNEL);
    const finish = (parameters: URLSearchParams | null) => {
      clearInterval(timer);
      channel.close();
      resolve(parameters);
    };
    let wasClosed = false;
    const timer = setInterval(() => {
      // Only finishes at the second check, because the return page closes itself and its reply may arrive a little later.
      if (wasClosed) finish(null);
      wasClosed = !providerWindow || providerWindow.closed;
    }, WINDOW_CHECK_INTERVAL_MS);
    channel.onmessage = ({ data }) => {
      const parameters = new URLSearchParams(String(data));
      if (parameters.get('state') === state) finish(parameters);
    };
  });
}

export async function signInWithProvider(request: ProviderRequest): Promise<ProviderReply | null> {
  const { name, clientId, authorize: signInUrl, scopes, nonce } = request;
  const state = crypto.randomUUID();
  const query = new URLSearchParams({
    client_id: clientId,
    redirect_uri: `${location.origin}${RETURN_PAGE}`,
    response_type: name === 'facebook' ? 'token' : 'id_token',
    scope: scopes.join(' '),
    prompt: 'select_account',
    state,
    nonce,
  });
  if (!providerWindow || providerWindow.closed)
    throw new Error('The browser did not open the sign-in window');
  providerWindow.location.href = `${signInUrl}?${query}`;
  const reply = await waitForReply(state);
  if (!reply || reply.get('error') === 'access_denied') return null;
  return { idToken: reply.get('id_token'), accessToken: reply.get('access_token') };
}
