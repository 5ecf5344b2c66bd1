import { createHmac, randomUUID } from 'node:crypto';
import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  InvalidRequest,
  messagePage,
  numberParam,
  publicRoute,
  type ServiceRequest,
} from '../routes.ts';
import { createRole, createUser, type User } from '../sample/people.ts';
import type { State } from '../state.ts';

/** The settings with which the app identifies itself to the services and to the sign-in providers. */
export const clientSettings = {
  clientId: 'tiro-app',
  clientSecret: 'sandbox-secret',
  clientIdExternalLogin: 'tiro-app-external',
  clientSecretExternalLogin: 'sandbox-secret-external',
  googleLoginKey: 'sandbox-key-of-google',
  externalLoginKey: 'sandbox-key-of-the-others',
  externalLoginWord: 'tiroapp',
  googleClientId: 'sandbox-google',
  facebookClientId: 'sandbox-facebook',
  appleClientId: 'sandbox-apple',
  testMeshKit: 'testMeshKit',
};
/** The content of `settings.json`, which the app loads when it starts. */
export const appSettings = (origin: string) => ({
  backend: origin,
  signInProviders: `${origin}/provider`,
  ...clientSettings,
});

const SCOPE = 'openid offline_access tiro_auth_api';
const TOKEN_LIFETIME_SECONDS = 86_399;
/** A used refresh token stays valid for this long, because the app has to send it again if the reply was lost. */
const REFRESH_TOKEN_REUSE_MS = 60_000;

const signInError = (error: string, error_description: string, extraFields = {}) =>
  new HttpError(400, { error, error_description, ...extraFields });

export const findUser = (state: State, email: string): User | undefined =>
  state.users.find(({ Profile }) => Profile.Email.toLowerCase() === email.trim().toLowerCase());

function issueTokens(state: State, user: User, external: boolean) {
  const token = { user: user.Profile.Id, external };
  const access_token = randomUUID();
  const refresh_token = randomUUID().replaceAll('-', '');
  const now = Date.now();
  state.accessTokens[access_token] = { ...token, expires: now + TOKEN_LIFETIME_SECONDS * 1000 };
  state.refreshTokens[refresh_token] = { ...token, expires: Number.MAX_SAFE_INTEGER };
  return {
    access_token,
    token_type: 'bearer',
    expires_in: TOKEN_LIFETIME_SECONDS,
    refresh_token,
    userName: user.Profile.Email,
    '.issued': new Date(now).toUTCString(),
    '.expires': new Date(now + TOKEN_LIFETIME_SECONDS * 1000).toUTCString(),
  };
}

const clientFields = {
  client_id: is.text,
  client_secret: is.text,
  scope: is.text,
  grant_type: is.text,
};

function checkClient(
  input: { client_id: string; client_secret: string; scope: string },
  external: boolean,
) {
  const { clientId, clientSecret, clientIdExternalLogin, clientSecretExternalLogin } =
    clientSettings;
  const [name, secret] = external
    ? [clientIdExternalLogin, clientSecretExternalLogin]
    : [clientId, clientSecret];
  if (input.client_id !== name || input.client_secret !== secret) {
    throw signInError('invalid_client', 'The client is not known.');
  }
  if (input.scope !== SCOPE) throw new InvalidRequest(`"scope" must be "${SCOPE}"`);
}

function signInWithPassword(request: ServiceRequest) {
  const input = checkFields(request.body, {
    ...clientFields,
    password: is.text,
    username: is.text,
  });
  checkClient(input, false);
  const user = findUser(request.state, input.username);
  if (!user || user.password !== input.password) {
    throw signInError('invalid_grant', 'The user name or password is incorrect.');
  }
  if (user.awaitsConfirmationBy === 'email') {
    throw signInError('invalid_grant', 'Please confirmed your email before proceed.');
  }
  if (user.awaitsConfirmationBy === 'parent') {
    throw signInError(
      'invalid_grant',
      'Parental consent is required. Please get your parent to confirm your email.',
      { ParentEmail: user.parentEmail },
    );
  }
  return issueTokens(request.state, user, false);
}

function renewTokens(request: ServiceRequest) {
  const input = checkFields(request.body, { ...clientFields, refresh_token: is.text });
  const token = request.state.refreshTokens[input.refresh_token];
  const user = request.state.users.find(({ Profile }) => Profile.Id === token?.user);
  if (!token || !user || token.expires < Date.now()) {
    throw signInError('invalid_grant', 'The refresh token is not valid.');
  }
  checkClient(input, token.external);
  token.expires = Math.min(token.expires, Date.now() + REFRESH_TOKEN_REUSE_MS);
  return issueTokens(request.state, user, token.external);
}

/**
 * Signs in a user of Google, Facebook or Apple. The app must sign the e-mail address with a secret key (HMAC), because
 * otherwise anybody could sign in with any address.
 */
function signInWithProvider(request: ServiceRequest) {
  const input = checkFields(request.body, {
    ...clientFields,
    token: is.text,
    provider: is.text,
    reqdate: is.text,
    forceConsentPrompt: is.optional(is.text),
    username: is.text,
    firstname: is.optional(is.text),
    lastname: is.optional(is.text),
  });
  checkClient(input, true);
  const { googleLoginKey, externalLoginKey, externalLoginWord } = clientSettings;
  const key = createHmac('sha512', input.provider === 'google' ? googleLoginKey : externalLoginKey)
    .update(['user', input.provider, input.reqdate, input.username, externalLoginWord].join('|'))
    .digest('hex');
  if (input.token !== key) throw signInError('invalid_grant', 'The access key is not valid.');
  const user =
    findUser(request.state, input.username) ??
    addUser(request.state, input.username, input.firstname ?? '', input.lastname ?? '');
  return issueTokens(request.state, user, true);
}

/** Adds a user with a free account and an empty library. */
export function addUser(state: State, email: string, FirstName: string, LastName: string) {
  const Id = Math.max(...state.users.map(({ Profile }) => Profile.Id)) + 1;
  const AccountId = 1000 + Id;
  const user = createUser(
    Id,
    `${FirstName} ${LastName}`,
    [
      {
        AccountId,
        SchoolId: 0,
        School: null,
        Account: { CompanyName: '', FirstName, LastName, AccountType: 3 },
        OfflineChat: false,
        Groups: [createRole(email, AccountId, 'Learner')],
      },
    ],
    {
      Profile: {
        Email: email,
        FirstName,
        LastName,
        ProfileImagePath: '',
        JoinedDate: new Date().toISOString(),
      },
    },
  );
  state.users.push(user);
  return user;
}

export const auth = [
  publicRoute('POST /connect/token', (request) => {
    const grantType = is.record(request.body) ? request.body.grant_type : undefined;
    const handlersByGrantType: Record<string, (request: ServiceRequest) => unknown> = {
      password: signInWithPassword,
      refresh_token: renewTokens,
      external: signInWithProvider,
    };
    const handler = handlersByGrantType[String(grantType)];
    if (!handler) throw new InvalidRequest('"grant_type" is not known');
    if (request.headers['cache-control'] !== 'no-cache')
      throw new InvalidRequest('"Cache-Control" must be "no-cache"');
    return handler(request);
  }),
  publicRoute('POST /user/resendactivation2', (request) => {
    const { UserName, ParentEmail } = checkFields(request.body, {
      UserName: is.text,
      ParentEmail: is.text,
    });
    const user = findUser(request.state, UserName);
    if (user) sendConfirmationEmail(request, user, ParentEmail);
    return '';
  }),
  // The confirmation e-mails contain a link to this path.
  publicRoute('GET /confirm/:id', (request) => {
    const user = request.state.users.find(
      ({ Profile }) => Profile.Id === numberParam(request, 'id'),
    );
    if (!user) throw new HttpError(404, { Message: 'Nobody has this link.' });
    delete user.awaitsConfirmationBy;
    user.Profile.EmailConfirmed = true;
    return messagePage('Thank you', 'The account can be used now.');
  }),
];

export function sendConfirmationEmail(request: ServiceRequest, user: User, parentEmail: string) {
  const { Id, Email, FirstName } = user.Profile;
  if (parentEmail) user.parentEmail = parentEmail;
  request.sendEmail(
    parentEmail || Email,
    `Please confirm the account of ${FirstName}: ${request.origin}/auth/confirm/${Id}`,
  );
}
