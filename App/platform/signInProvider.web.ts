import type { ProviderAnswer, ProviderRequest } from './signInProvider';

/** The provider redirects to this page (in public/), which sends its URL parameters to the app and closes itself. */
const RETURN_PAGE = '/signed-in.html';
const CHANNEL = 'signed-in';
const WATCH = 500;

let provider: Window | null = null;

/**
 * Call it directly in the press handler: browsers block a window that opens later. It stays empty until `askProvider`.
 */
export function openProviderWindow(): void {
  if (provider && !provider.closed) provider.focus();
  else provider = window.open('', CHANNEL, 'popup,width=480,height=640');
}
export function closeProviderWindow(): void {
  provider?.close();
  provider = null;
}

/**
 * Resolves to null if the user closes the window. Ignores replies with another `state`: they are not for this sign-in.
 */
function returned(state: string): Promise<URLSearchParams | null> {
  return new Promise((resolve) => {
    const answers = new BroadcastChannel(CHANNEL);
    const end = (parameters: URLSearchParams | null) => {
      clearInterval(watch);
      answers.close();
      resolve(parameters);
    };
    const watch = setInterval(() => {
      if (!provider || provider.closed) end(null);
    }, WATCH);
    answers.onmessage = ({ data }) => {
      const parameters = new URLSearchParams(String(data));
      if (parameters.get('state') === state) end(parameters);
    };
  });
}

export async function askProvider(request: ProviderRequest): Promise<ProviderAnswer | null> {
  const { name, clientId, authorize, scopes, nonce } = request;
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
  if (!provider || provider.closed) throw new Error('The browser did not open the sign-in window');
  provider.location.href = `${authorize}?${query}`;
  const answer = await returned(state);
  closeProviderWindow();
  if (!answer || answer.get('error') === 'access_denied') return null;
  return { idToken: answer.get('id_token'), accessToken: answer.get('access_token') };
}
