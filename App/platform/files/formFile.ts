import { contentOf } from './files';
import { addSize } from './formSize';

export type LocalFile = { uri: string; type: string; name: string };

/** Adds a file of this device to a form. Fails when it is no longer there. */
export async function appendFile(form: FormData, field: string, { uri, type, name }: LocalFile) {
  const content = await contentOf(uri);
  // Expo's `fetch` would escape a file's own name, and no service undoes that; the name of a field it writes as it is.
  const named = `${field}"; filename="${name.replace(/["\r\n]/g, '_')}`;
  form.append(
    named,
    Object.defineProperties(content, { name: { value: undefined }, type: { value: type } }),
  );
  addSize(form, content.size);
}
