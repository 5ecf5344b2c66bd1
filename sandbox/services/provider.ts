import { createHash } from 'node:crypto';
import * as is from '../guards.ts';
import { checkFields, HtmlReply, HttpError, publicRoute, type ServiceRequest } from '../routes.ts';
import type { State } from '../state.ts';
import { clientSettings } from './auth.ts';

// Simulates the sign-in pages of Google, Facebook and Apple. The page lists the sample users. Pressing one returns to
// the app, signed in as this user.

type Person = { email?: string; given_name: string; family_name: string };

const newPeople: [label: string, Person][] = [
  ['Somebody new', { email: 'robin@outside.example', given_name: 'Robin', family_name: 'Outside' }],
  ['Somebody who hides the e-mail address', { given_name: 'Alex', family_name: 'Hidden' }],
];
const listPeople = (state: State) => [
  ...state.users.map(({ Profile }): [string, Person] => [
    `${Profile.FirstName} ${Profile.LastName}`,
    { email: Profile.Email, given_name: Profile.FirstName, family_name: Profile.LastName },
  ]),
  ...newPeople,
];

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');
const decode = (value: string) => JSON.parse(Buffer.from(value, 'base64url').toString());
const idToken = (claims: object) => `${encode({ alg: 'none' })}.${encode(claims)}.`;

/** Allowed redirect URLs of the phone apps. In a browser, the redirect URL must begin with the sandbox's own URL. */
const PHONE_REDIRECT_URLS = [
  'com.tiro.app:/oauthredirect',
  `fb${clientSettings.facebookClientId}://authorize`,
];
const escape = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;');

function signInPage({ state, query, params, origin }: ServiceRequest) {
  const redirectUrl = query.get('redirect_uri') ?? '';
  if (!redirectUrl.startsWith(`${origin}/`) && !PHONE_REDIRECT_URLS.includes(redirectUrl))
    throw new HttpError(400, 'This redirect URL is not allowed.');
  const responseType = query.get('response_type');
  const resultUrl = (result: Record<string, string>) => {
    const parameters = new URLSearchParams({ state: query.get('state') ?? '', ...result });
    return escape(`${redirectUrl}${responseType === 'code' ? '?' : '#'}${parameters}`);
  };
  function signInResult(person: Person): Record<string, string> {
    if (responseType === 'token') return { access_token: encode(person) };
    const claims = { ...person, nonce: query.get('nonce') };
    const challenge = query.get('code_challenge');
    return responseType === 'code'
      ? { code: encode({ claims, challenge }) }
      : { id_token: idToken(claims) };
  }
  /** Used for Apple instead of a link, because Apple's page sends the result to the redirect URL as a form. */
  const resultForm = (label: string, result: Record<string, string>) => {
    const fields = Object.entries({ state: query.get('state') ?? '', ...result }).map(
      ([name, value]) => `<input type="hidden" name="${name}" value="${escape(value)}">`,
    );
    return `<form method="post" action="${escape(redirectUrl)}">${fields.join('')}<button>${escape(label)}</button></form>`;
  };
  const isPosted = query.get('response_mode') === 'form_post';
  const resultControl = (label: string, result: Record<string, string>) =>
    isPosted ? resultForm(label, result) : `<a href="${resultUrl(result)}">${escape(label)}</a>`;
  const choices = listPeople(state).map(
    ([label, person]) => `<li>${resultControl(label, signInResult(person))}</li>`,
  );
  return new HtmlReply(`<!doctype html>
<html lang="en">
<meta name="viewport" content="width=device-width">
<title>Sign in with ${escape(params.provider ?? '')}</title>
<style>body { font: 16px/1.5 sans-serif; margin: 2rem } li { margin: .75rem 0 }</style>
<h1>Who are you?</h1>
<p>This page stands for ${escape(params.provider ?? '')}.</p>
<ul>${choices.join('')}</ul>
<p>${resultControl('Cancel', { error: isPosted ? 'user_cancelled_authorize' : 'access_denied' })}</p>
</html>`);
}

export const provider = [
  publicRoute('GET /:provider/authorize', signInPage),
  publicRoute('POST /google/token', ({ body }) => {
    const input = checkFields(body, {
      grant_type: is.text,
      client_id: is.text,
      redirect_uri: is.text,
      code: is.text,
      code_verifier: is.text,
      client_secret: is.optional(is.text),
    });
    const { claims, challenge } = decode(input.code);
    const hashedVerifier = createHash('sha256').update(input.code_verifier).digest('base64url');
    if (hashedVerifier !== challenge) throw new HttpError(400, { error: 'invalid_grant' });
    return { access_token: encode(claims), token_type: 'Bearer', id_token: idToken(claims) };
  }),
  publicRoute('GET /facebook/me', ({ headers }) => {
    const token = String(headers.authorization).replace('Bearer ', '');
    const person: Person = decode(token);
    return { email: person.email, first_name: person.given_name, last_name: person.family_name };
  }),
];
