import type { IncomingMessage } from 'node:http';
import { type Call, WireFault } from './calls.ts';

/** The app's types of a form do not say that it can be walked. */
const isList = (form: object): form is Iterable<[string, string | File]> => Symbol.iterator in form;

/** Reads a body in any of the forms that the clients send. */
export async function readBody(request: IncomingMessage): Promise<Pick<Call, 'body' | 'files'>> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part);
  const bytes = Buffer.concat(parts);
  const type = request.headers['content-type'] ?? '';
  if (type.startsWith('multipart/form-data')) {
    const form = await new Response(bytes, { headers: { 'Content-Type': type } }).formData();
    const body: Record<string, string | string[]> = {};
    const files: File[] = [];
    for (const [name, value] of isList(form) ? form : []) {
      if (typeof value !== 'string') {
        // No service would undo that: people would read it.
        if (value.name.includes('%')) throw new WireFault('the name of the file is escaped');
        files.push(value);
      }
      // A list has one part for each of its values.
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
    if (type.startsWith('application/json')) throw new WireFault('the body is no JSON');
    return { body: text, files: [] };
  }
}
