import { signedIn } from '../calls.ts';

export const web = [
  signedIn('GET /account/getnormalizedaccountname', ({ query }) =>
    (query.get('accountName') ?? '').toLowerCase().replace(/[^a-z0-9]+/g, '-'),
  ),
];
