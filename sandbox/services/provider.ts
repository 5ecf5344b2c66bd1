import { type Call, open, Page, Refusal } from '../calls.ts';
import type { State } from '../state.ts';

// Stands for the sign-in pages of Google, Facebook and Apple: whoever is chosen comes back to the app.

type Person = { email?: string; given_name: string; family_name: string };

const strangers: [label: string, Person][] = [
  ['Somebody new', { email: 'robin@outside.example', given_name: 'Robin', family_name: 'Outside' }],
  ['Somebody who hides the e-mail address', { given_name: 'Alex', family_name: 'Hidden' }],
];
const people = (state: State) => [
  ...state.users.map(({ Profile }): [string, Person] => [
    `${Profile.FirstName} ${Profile.LastName}`,
    { email: Profile.Email, given_name: Profile.FirstName, family_name: Profile.LastName },
  ]),
  ...strangers,
];

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');
const escape = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;');

function choosePerson({ state, query, params, origin }: Call) {
  const back = query.get('redirect_uri') ?? '';
  if (!back.startsWith(`${origin}/`)) throw new Refusal(400, 'The way back is not known here.');
  const leadBack = (answer: Record<string, string>) =>
    escape(`${back}#${new URLSearchParams({ state: query.get('state') ?? '', ...answer })}`);
  const answerOf = (person: Person): Record<string, string> =>
    query.get('response_type') === 'token'
      ? { access_token: encode(person) }
      : {
          id_token: `${encode({ alg: 'none' })}.${encode({ ...person, nonce: query.get('nonce') })}.`,
        };
  const choices = people(state).map(
    ([label, person]) => `<li><a href="${leadBack(answerOf(person))}">${escape(label)}</a></li>`,
  );
  return new Page(`<!doctype html>
<html lang="en">
<meta name="viewport" content="width=device-width">
<title>Sign in with ${escape(params.provider ?? '')}</title>
<style>body { font: 16px/1.5 sans-serif; margin: 2rem } li { margin: .75rem 0 }</style>
<h1>Who are you?</h1>
<p>This page stands for ${escape(params.provider ?? '')}.</p>
<ul>${choices.join('')}</ul>
<p><a href="${leadBack({ error: 'access_denied' })}">Cancel</a></p>
</html>`);
}

export const provider = [
  open('GET /:provider/authorize', choosePerson),
  open('GET /facebook/me', ({ headers }) => {
    const token = String(headers.authorization).replace('Bearer ', '');
    const person: Person = JSON.parse(Buffer.from(token, 'base64url').toString());
    return { email: person.email, first_name: person.given_name, last_name: person.family_name };
  }),
];
