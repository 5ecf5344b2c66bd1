import type { ServerResponse } from 'node:http';
import type { Sandbox } from './server.ts';

/** Something that goes wrong on purpose. */
export type Trouble = {
  /** A pattern for the paths it touches: "/learning/session/result", or "." for everything, the page included. */
  path: string;
  /** Only requests of this method; all when left out. */
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /**
   * none: the connection breaks, as if the server were off. silent: no answer ever comes. slow: the answer comes `ms`
   * later. status: an error answer. lost: the work is done, but the answer does not arrive. page: the sign-in page of some
   * network comes in place of the answer, or what its filter says, the `body`. changed: the answer is what `change` makes
   * of it.
   */
  kind: 'none' | 'silent' | 'slow' | 'status' | 'lost' | 'page' | 'changed';
  change?: (body: unknown) => unknown;
  /** How many requests it touches; all when left out. */
  times?: number;
  /** How long it takes, whatever comes then. */
  ms?: number;
  status?: number;
  body?: unknown;
};

const kinds = new Set<string>(['none', 'silent', 'slow', 'status', 'lost', 'page']);
const isKind = (kind: string): kind is Trouble['kind'] => kinds.has(kind);

/** The same by hand, for trying the app: /sandbox/fail?path=/learning&kind=slow&ms=5000, then /sandbox/heal. */
export function control(response: ServerResponse, url: URL, sandbox: Sandbox) {
  const kind = url.searchParams.get('kind') ?? 'none';
  const amount = (name: string) => {
    const value = url.searchParams.get(name);
    return value === null ? undefined : Number(value);
  };
  const does: Record<string, () => void> = {
    '/sandbox/fail': () =>
      isKind(kind) &&
      sandbox.fail({
        path: url.searchParams.get('path') ?? '.',
        kind,
        times: amount('times'),
        ms: amount('ms'),
        status: amount('status'),
      }),
    '/sandbox/heal': sandbox.heal,
    '/sandbox/expire': sandbox.expireTokens,
    '/sandbox/reset': sandbox.reset,
  };
  const act = isKind(kind) ? does[url.pathname] : undefined;
  act?.();
  response.writeHead(act ? 200 : 404, { 'Content-Type': 'text/plain; charset=utf-8' });
  const known = [Object.keys(does), [...kinds].map((each) => `kind=${each}`)].flat();
  response.end(act ? 'Done.\n' : `Known here: ${known.join(', ')}\n`);
}
