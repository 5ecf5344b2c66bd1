import { encodeUrlValue, joinUrl, type UrlValue } from './address';
import type { RoleKey, Token } from './credentials';
import { type ReplyKind, withReplyKinds } from './replies';
import { bearerHeader, REQUEST_TIMEOUT_MS, type Request, request, timeoutForBody } from './request';

const JSON_TYPE = 'application/json';

/** Request headers with the user's access token and current role. */
export const accountHeaders = (token: Token, roleKey: RoleKey) => ({
  ...bearerHeader(token),
  'X-Tiro-Account': roleKey,
});

/** Converts every body to JSON except for forms. */
const encodeBody = (headers: Record<string, string>, body: unknown) => {
  if (body === undefined || body instanceof FormData) return { headers, body };
  return { headers: { ...headers, 'Content-Type': JSON_TYPE }, body: JSON.stringify(body) };
};

/**
 * Creates the function `send` for the requests to one server. To get data, call `send.list(…)`, `send.record(…)` or
 * `send.value(…)`. A plain `send(…)` is for commands: it treats the reply `false` as an error.
 */
export const createHttpClient = (base: string, timeoutMs = REQUEST_TIMEOUT_MS.default) =>
  withReplyKinds(
    (replyKind = 'done') =>
      <Data>(
        method: Request['method'],
        path: string,
        headers: Record<string, string> = {},
        body?: unknown,
      ) =>
        request<Data>(
          joinUrl(base, path),
          { method, replyKind, ...encodeBody(headers, body) },
          { timeoutMs: timeoutForBody(body, timeoutMs) },
        ),
  );

/** Sends the fields URL-encoded instead of as JSON. The server expects this for tokens and registrations. */
export const postForm = <Data>(
  base: string,
  path: string,
  replyKind: ReplyKind,
  fields: Record<string, UrlValue>,
) =>
  request<Data>(
    joinUrl(base, path),
    {
      method: 'POST',
      replyKind,
      headers: {
        'Cache-Control': 'no-cache',
        'Content-Type': 'application/x-www-form-urlencoded',
      },
      body: Object.entries(fields)
        .map((pair) => pair.map(encodeUrlValue).join('='))
        .join('&'),
    },
    { timeoutMs: REQUEST_TIMEOUT_MS.default },
  );
