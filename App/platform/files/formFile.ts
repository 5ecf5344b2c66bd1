import { contentOf } from './files';
import { addSize } from './formSize';

export type LocalFile = { uri: string; type: string; name: string };

/** Adds a file of this device to a form. Fails when it is no longer there. */
export async function appendFile(form: FormData, field: string, { uri, type, name }: LocalFile) {
  // A local copy may be named otherwise than the file that was picked.
  const named = { name: { value: name }, type: { value: type } };
  const content = await contentOf(uri);
  form.append(field, Object.defineProperties(content, named));
  addSize(form, content.size);
}
