import { request } from '../../services/request';

const TIMEOUT_MS = 20_000;

/** Throws if the request fails or the reply is empty. */
export async function requestMapService<Data>(url: string): Promise<Data> {
  const reply = await request<Data>(url, { method: 'GET' }, { timeoutMs: TIMEOUT_MS });
  if (!reply.ok) throw new Error(reply.problem);
  if (!reply.data) throw new Error('The map service answered with nothing');
  return reply.data;
}
