import { createServer, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, beforeEach } from 'vitest';

type TestService = {
  baseUrl: string;
  /** The requests since the test began. */
  requests: { line: string; headers: Record<string, unknown>; body: string }[];
  reply: (response: ServerResponse) => unknown;
};

/** Headers that are not recorded, because `fetch` adds them to every request. */
const USUAL_HEADERS =
  /^(host|connection|accept(-\w+)?|user-agent|sec-fetch-mode|content-length|transfer-encoding)$/;
/** Headers that are not recorded for GET requests, because their only purpose there is to bypass caches. */
const NO_CACHE_HEADERS = /^(cache-control|pragma)$/;

/** Starts a local server that records all requests. The test sets `reply` to define the server's replies. */
export function testServer() {
  const replyOk: TestService['reply'] = (response) => response.end();
  const service: TestService = { baseUrl: '', requests: [], reply: replyOk };
  const server = createServer((request, response) => {
    void text(request).then((body) => {
      const headers = Object.entries(request.headers).filter(
        ([name]) =>
          !USUAL_HEADERS.test(name) && !(request.method === 'GET' && NO_CACHE_HEADERS.test(name)),
      );
      const line = `${request.method} ${request.url}`;
      service.requests.push({ line, headers: Object.fromEntries(headers), body });
      service.reply(response);
    });
  });
  beforeAll(async () => {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    const address = server.address();
    const port = typeof address === 'object' && address?.port;
    service.baseUrl = `http://127.0.0.1:${port}/service`;
  });
  beforeEach(() => {
    service.requests = [];
    service.reply = replyOk;
  });
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });
  return service;
}
