import { getExtFromName, getMimeTypeFromExt } from './fileNames';
import { contentOf } from './files';
import { addSize } from './formSize';

export type LocalFile = { uri: string; name: string };

/** Adds a file of this device to a form; its name says of which type it is. Fails when it is no longer there. */
export async function appendFile(form: FormData, field: string, { uri, name }: LocalFile) {
  const content = await contentOf(uri);
  const type = getMimeTypeFromExt(getExtFromName(name));
  // Expo's `fetch` would escape a file's own name, and no service undoes that; the name of a field it writes as it is.
  const named = `${field}"; filename="${name.replace(/["\r\n]/g, '_')}`;
  form.append(
    named,
    Object.defineProperties(content, { name: { value: undefined }, type: { value: type } }),
  );
  addSize(form, content.size);
}
