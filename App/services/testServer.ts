import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach } from 'vitest';

export type Seen = { line: string; headers: Record<string, unknown>; body: string };

/** What the machinery adds to every request, whoever sends it. */
const USUAL =
  /^(host|connection|accept(-\w+)?|user-agent|sec-fetch-mode|content-length|transfer-encoding)$/;

/** A server on this machine that notes what arrives, without the usual headers, and answers as the test says. */
export function testServer() {
  const ok = (answer: ServerResponse): unknown => answer.end('{}');
  const service = { base: '', seen: [] as Seen[], answer: ok };
  const server = createServer(async (request, answer) => {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    const named = Object.entries(request.headers).filter(([name]) => !USUAL.test(name));
    service.seen.push({
      line: `${request.method} ${request.url}`,
      headers: Object.fromEntries(named),
      body: Buffer.concat(chunks).toString(),
    });
    service.answer(answer);
  });
  beforeAll(async () => {
    await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
    const { port } = server.address() as AddressInfo;
    service.base = `http://127.0.0.1:${port}/service`;
  });
  beforeEach(() => {
    service.seen = [];
    service.answer = ok;
  });
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });
  return service;
}
