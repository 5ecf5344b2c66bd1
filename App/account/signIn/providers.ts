import { hmac } from '@noble/hashes/hmac.js';
import { sha512 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { format } from 'date-fns/format';
import { jwtDecode } from 'jwt-decode';
import { isBrowser } from '../../platform/device';
import {
  type ProviderReply,
  type ProviderRequest,
  signInWithProvider,
} from '../../platform/signInProvider';
import { randomUUID } from '../../platform/uuid';
import { AppConfig } from '../../shell/store/Config';
import { signInWithApple } from './signInWithApple';

export type Provider = ProviderRequest['name'];
export type Identity = { email: string; firstName: string; lastName: string };

const OPENID_SCOPES = ['openid', 'email', 'profile'];
const providerSettings = {
  google: {
    authorize: 'https://accounts.google.com/o/oauth2/v2/auth',
    token: 'https://oauth2.googleapis.com/token',
    scopes: OPENID_SCOPES,
  },
  facebook: {
    authorize: 'https://www.facebook.com/dialog/oauth',
    scopes: ['public_profile', 'email'],
  },
  apple: { authorize: 'https://appleid.apple.com/auth/authorize', scopes: ['name', 'email'] },
};
const FACEBOOK_PROFILE_URL = 'https://graph.facebook.com/me';

const clientIdOf = (name: Provider) => AppConfig[`${name}ClientId`];

/**
 * In a browser, signing in with Apple doesn't work, because Apple sends the result only to registered servers and not
 * to a web page. It works only in tests, where a test server replaces the providers (`signInProviders`).
 */
const worksOnPlatform = (name: Provider) =>
  name !== 'apple' || !isBrowser || !!AppConfig.signInProviders;

export const isProviderAvailable = (name: Provider): boolean =>
  !!clientIdOf(name) && worksOnPlatform(name);

async function loadIdentity(result: ProviderReply, nonce: string): Promise<Partial<Identity>> {
  const { idToken, accessToken } = result;
  if (idToken) {
    const claims = jwtDecode<Record<string, string | undefined>>(idToken);
    if (claims.nonce !== nonce) throw new Error('The identity token belongs to another sign-in');
    return {
      email: result.email ?? claims.email,
      firstName: result.firstName ?? claims.given_name,
      lastName: result.lastName ?? claims.family_name,
    };
  }
  const { signInProviders } = AppConfig;
  const profileUrl = signInProviders ? `${signInProviders}/facebook/me` : FACEBOOK_PROFILE_URL;
  const reply = await fetch(`${profileUrl}?fields=first_name,last_name,email`, {
    headers: { Authorization: `Bearer ${accessToken}` },
  });
  if (!reply.ok) throw new Error(`The provider answered with status ${reply.status}`);
  const { email, first_name: firstName, last_name: lastName } = await reply.json();
  return { email, firstName, lastName };
}

/** Lets the user sign in with a provider. Returns null if the user cancels; throws if there is no e-mail address. */
export async function askForIdentity(name: Provider): Promise<Identity | null> {
  const { signInProviders: testServer } = AppConfig;
  const nonce = randomUUID();
  const ask = name === 'apple' ? signInWithApple : signInWithProvider;
  const result = await ask({
    ...providerSettings[name],
    ...(testServer && { authorize: `${testServer}/${name}/authorize` }),
    ...(testServer && name === 'google' && { token: `${testServer}/google/token` }),
    name,
    clientId: clientIdOf(name),
    nonce,
  });
  if (!result) return null;
  const { email, firstName = '', lastName = '' } = await loadIdentity(result, nonce);
  // Without this check, all users without an e-mail address would share one account.
  if (!email) throw new Error('The provider gave no e-mail address');
  return { email, firstName, lastName };
}

/** Returns a signature that proves that a request comes from the app. `date` has the format "YYYYMMDD". */
export function getAccessKey(name: Provider, email: string, date: string): string {
  const key = name === 'google' ? AppConfig.googleLoginKey : AppConfig.externalLoginKey;
  const message = ['user', name, date, email, AppConfig.externalLoginWord].join('|');
  return bytesToHex(hmac(sha512, utf8ToBytes(key), utf8ToBytes(message)));
}

export const getTodayText = (): string => format(new Date(), 'yyyyMMdd');
