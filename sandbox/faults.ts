import type { ServerResponse } from 'node:http';
import type { Sandbox } from './server.ts';

/** A fault that the sandbox simulates, so that the app's behaviour can be tested. */
export type Fault = {
  /**
   * Regular expression for the URL paths of the requests that fail, for example "/learning/session/result". With ".",
   * all requests fail, including that for the app's page.
   */
  path: string;
  /** If left out, requests of all methods fail. */
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /**
   * - none: the connection is closed at once, as if the server were off.
   * - silent: the request never gets a reply.
   * - slow: the reply is delayed by `ms`.
   * - status: the reply is the HTTP error `status`, with `body`.
   * - lost: the request is processed, but the connection is closed before the reply.
   * - page: the reply is an HTML page (`body`), such as the sign-in page of a public Wi-Fi or a school's web filter.
   * - changed: `change` gets the real reply and returns the one that is sent.
   */
  kind: 'none' | 'silent' | 'slow' | 'status' | 'lost' | 'page' | 'changed';
  change?: (body: unknown) => unknown;
  /** Number of requests that fail. If left out, all requests fail until `heal` is called. */
  times?: number;
  /** Delay of the reply in milliseconds, also for kinds other than "slow". */
  ms?: number;
  status?: number;
  body?: unknown;
};

const faultKinds = new Set<string>(['none', 'silent', 'slow', 'status', 'lost', 'page']);
const isFaultKind = (kind: string): kind is Fault['kind'] => faultKinds.has(kind);

/**
 * Lets a developer simulate faults from the browser's address bar. For example, opening
 * /sandbox/fail?path=/learning&kind=slow&ms=5000 delays replies, and /sandbox/heal ends all faults.
 */
export function handleControlRequest(response: ServerResponse, url: URL, sandbox: Sandbox) {
  const kind = url.searchParams.get('kind') ?? 'none';
  const numberParameter = (name: string) => {
    const value = url.searchParams.get(name);
    return value === null ? undefined : Number(value);
  };
  const commands: Record<string, () => void> = {
    '/sandbox/fail': () =>
      isFaultKind(kind) &&
      sandbox.fail({
        path: url.searchParams.get('path') ?? '.',
        kind,
        times: numberParameter('times'),
        ms: numberParameter('ms'),
        status: numberParameter('status'),
      }),
    '/sandbox/heal': sandbox.heal,
    '/sandbox/expire': sandbox.expireTokens,
    '/sandbox/reset': sandbox.reset,
  };
  const command = isFaultKind(kind) ? commands[url.pathname] : undefined;
  command?.();
  response.writeHead(command ? 200 : 404, { 'Content-Type': 'text/plain; charset=utf-8' });
  const commandsAndKinds = [
    Object.keys(commands),
    [...faultKinds].map((each) => `kind=${each}`),
  ].flat();
  response.end(command ? 'Done.\n' : `Known here: ${commandsAndKinds.join(', ')}\n`);
}
