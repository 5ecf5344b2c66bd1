import { WebView } from 'react-native-webview';
import { isIos } from '../../platform/device';
import {
  type ProviderReply,
  type ProviderRequest,
  signInWithProvider,
} from '../../platform/signInProvider';
import { randomUUID } from '../../platform/uuid';
import { AppConfig } from '../../shell/store/Config';
import { PageWithHeader } from '../../widgets/layers/FullPage';
import { closeLayer, openLayer } from '../../widgets/layers/layers';

/** iOS has its own dialog for signing in with Apple. On Android, Apple's web page is opened instead. */
export const signInWithApple = (request: ProviderRequest) =>
  isIos ? signInWithProvider(request) : signInWithWebView(request);

/**
 * Returns a script for Apple's web page. The page submits the result of the sign-in as a form to `redirectUri` on the
 * authentication server. The script sends the form's data to the app instead.
 */
const interceptFormScript = (redirectUri: string) => `
  const postToApp = (form) => {
    if (form.action !== ${JSON.stringify(redirectUri)}) return false;
    ReactNativeWebView.postMessage(String(new URLSearchParams(new FormData(form))));
    return true;
  };
  const { submit } = HTMLFormElement.prototype;
  HTMLFormElement.prototype.submit = function () {
    if (!postToApp(this)) submit.call(this);
  };
  addEventListener('submit', (event) => postToApp(event.target) && event.preventDefault(), true);
`;

/** Apple sends the name only when the user signs in for the first time. */
type AppleUser = { email?: string; name?: { firstName?: string; lastName?: string } };

function parseResult(result: URLSearchParams): ProviderReply | null {
  if (result.get('error') === 'user_cancelled_authorize') return null;
  const idToken = result.get('id_token');
  if (!idToken) throw new Error(`Sign-in with apple ended with ${result.get('error')}`);
  const { email, name }: AppleUser = JSON.parse(result.get('user') ?? '{}');
  return { idToken, email, ...name };
}

async function signInWithWebView({ clientId, authorize, scopes, nonce }: ProviderRequest) {
  const state = randomUUID();
  const redirectUri = `${AppConfig.authApi}/signin-apple`;
  const query = new URLSearchParams({
    client_id: clientId,
    redirect_uri: redirectUri,
    response_type: 'code id_token',
    response_mode: 'form_post',
    scope: scopes.join(' '),
    state,
    nonce,
  });
  const result = await new Promise<URLSearchParams | null>((resolve) => {
    const finish = (result: URLSearchParams | null) => {
      closeLayer(id);
      resolve(result);
    };
    const handleMessage = (text: string) => {
      const result = new URLSearchParams(text);
      if (result.get('state') === state) finish(result);
    };
    const id = openLayer({
      placement: 'full',
      onClose: () => finish(null),
      content: (
        <PageWithHeader title="Sign in with Apple" onClose={() => finish(null)}>
          <WebView
            source={{ uri: `${authorize}?${query}` }}
            // Injected twice, because Android sometimes runs the script of the first prop too late.
            injectedJavaScriptBeforeContentLoaded={interceptFormScript(redirectUri)}
            injectedJavaScript={interceptFormScript(redirectUri)}
            onMessage={({ nativeEvent }) => handleMessage(nativeEvent.data)}
            onNavigationStateChange={({ url }) => {
              // If the page opens `redirectUri`, the script has failed to intercept the form. The form's data went to
              // the server, so the app can't read the result.
              if (url.startsWith(redirectUri)) finish(new URLSearchParams({ error: 'no answer' }));
            }}
          />
        </PageWithHeader>
      ),
    });
  });
  return result && parseResult(result);
}
