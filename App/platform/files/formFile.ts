import { getExtFromName, getMimeTypeFromExt } from './fileNames';
import { contentOf } from './files';
import { addSize } from './formSize';

export type LocalFile = { uri: string; name: string };

/** The file's type is derived from `name`. Throws if the file no longer exists. */
export async function appendFile(form: FormData, field: string, { uri, name }: LocalFile) {
  const content = await contentOf(uri);
  const type = getMimeTypeFromExt(getExtFromName(name));
  // Expo's `fetch` percent-encodes the name of a file, which the server doesn't decode. It doesn't encode the name of a
  // field, so the file name is added there.
  const fieldWithFileName = `${field}"; filename="${name.replace(/["\r\n]/g, '_')}`;
  form.append(
    fieldWithFileName,
    Object.defineProperties(content, { name: { value: undefined }, type: { value: type } }),
  );
  addSize(form, content.size);
}
