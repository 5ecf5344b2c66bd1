import { AppConfig } from '../shell/store/Config';
import { createHttpClient, postForm } from './httpClient';

export type Tokens = {
  access_token: string;
  refresh_token: string;
  /** Lifetime of the access token in seconds. */
  expires_in: number;
};

/**
 * Creates the client that requests tokens. For a sign-in with Google, Facebook or Apple, it sends another client id and
 * secret than for a sign-in with a password.
 */
export function create(base: string) {
  const send = createHttpClient(base);
  const requestTokens = (fields: Record<string, string>) =>
    postForm<Tokens>(base, '/connect/token', 'tokens', fields);
  const appCredentials = () => ({
    client_id: AppConfig.clientId,
    client_secret: AppConfig.clientSecret,
  });
  const externalLoginCredentials = () => ({
    client_id: AppConfig.clientIdExternalLogin,
    client_secret: AppConfig.clientSecretExternalLogin,
  });
  const scope = () => AppConfig.authenticationScope;

  const signInWith =
    (provider: string, consent: Record<string, string> = {}) =>
    /** `accessKey` is a signature of the e-mail address and of `reqdate`, which has the format "YYYYMMDD". */
    (accessKey: string, email: string, firstname: string, lastname: string, reqdate: string) =>
      requestTokens({
        ...externalLoginCredentials(),
        grant_type: 'external',
        token: accessKey,
        provider,
        scope: scope(),
        reqdate,
        ...consent,
        username: email,
        firstname,
        lastname,
      });

  return {
    refreshToken: (refresh_token: string) =>
      requestTokens({
        ...appCredentials(),
        scope: scope(),
        grant_type: 'refresh_token',
        refresh_token,
      }),
    refreshExternalToken: (refresh_token: string) =>
      requestTokens({
        ...externalLoginCredentials(),
        scope: scope(),
        grant_type: 'refresh_token',
        refresh_token,
      }),
    signIn: (username: string, password: string) =>
      requestTokens({
        ...appCredentials(),
        scope: scope(),
        grant_type: 'password',
        password,
        username,
      }),
    googleSignIn: signInWith('google', { forceConsentPrompt: 'true' }),
    facebookSignIn: signInWith('facebook'),
    appleSignIn: signInWith('apple'),
    resendConfirmationEmail: (UserName: string, ParentEmail: string) =>
      send.notice('POST', '/user/resendactivation2', {}, { UserName, ParentEmail }),
  };
}
