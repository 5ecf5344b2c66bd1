import type { IncomingMessage } from 'node:http';
import { InvalidRequest, type ServiceRequest } from './routes.ts';

/** The project's TypeScript types of `FormData` lack its iterator. */
const isIterable = (form: object): form is Iterable<[string, string | File]> =>
  Symbol.iterator in form;

export async function readBody(
  request: IncomingMessage,
): Promise<Pick<ServiceRequest, 'body' | 'files'>> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part);
  const bytes = Buffer.concat(parts);
  const type = request.headers['content-type'] ?? '';
  if (type.startsWith('multipart/form-data')) {
    const form = await new Response(bytes, { headers: { 'Content-Type': type } }).formData();
    const body: Record<string, string | string[]> = {};
    const files: File[] = [];
    for (const [name, value] of isIterable(form) ? form : []) {
      if (typeof value !== 'string') {
        // Reject escaped file names, because the real services don't decode them: users would see "%20" for a space.
        if (value.name.includes('%')) throw new InvalidRequest('the name of the file is escaped');
        files.push(value);
      }
      // A form contains a list as several parts with the same name, which ends with "[]".
      else body[name] = name.endsWith('[]') ? [body[name] ?? [], value].flat() : value;
    }
    return { body, files };
  }
  const text = bytes.toString();
  if (type.startsWith('application/x-www-form-urlencoded')) {
    return { body: Object.fromEntries(new URLSearchParams(text)), files: [] };
  }
  try {
    return { body: text ? JSON.parse(text) : undefined, files: [] };
  } catch {
    if (type.startsWith('application/json')) throw new InvalidRequest('the body is no JSON');
    return { body: text, files: [] };
  }
}
