import { encode, join, type Value } from './address';
import { byKind, type Kind } from './reading';
import { bearer, patience, patienceFor, type Request, request } from './request';
import type { RoleKey, Token } from './who';

const JSON_TYPE = 'application/json';

/** Who asks, and in which role. */
export const account = (token: Token, roleKey: RoleKey) => ({
  ...bearer(token),
  'X-Tiro-Account': roleKey,
});

/** A form goes as it is, anything else as JSON: a number as its digits, a text in quotes. */
const content = (headers: Record<string, string>, body: unknown) => {
  if (body === undefined || body instanceof FormData) return { headers, body };
  return { headers: { ...headers, 'Content-Type': JSON_TYPE }, body: JSON.stringify(body) };
};

/** The way to one service. A plain `send(…)` wants something done. */
export const service = (base: string, timeoutMs = patience.list) =>
  byKind(
    (wants = 'done') =>
      <Data>(
        method: Request['method'],
        path: string,
        headers: Record<string, string> = {},
        body?: unknown,
      ) =>
        request<Data>(
          join(base, path),
          { method, wants, ...content(headers, body) },
          { timeoutMs: patienceFor(body, timeoutMs) },
        ),
  );

/** The encoded form that tokens and registrations travel in. */
export const postForm = <Data>(
  base: string,
  path: string,
  wants: Kind,
  fields: Record<string, Value>,
) =>
  request<Data>(
    join(base, path),
    {
      method: 'POST',
      wants,
      headers: {
        'Cache-Control': 'no-cache',
        'Content-Type': 'application/x-www-form-urlencoded',
      },
      body: Object.entries(fields)
        .map((pair) => pair.map(encode).join('='))
        .join('&'),
    },
    { timeoutMs: patience.list },
  );
