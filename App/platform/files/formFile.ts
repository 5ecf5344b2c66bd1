import { getExtFromName, getMimeTypeFromExt } from './fileNames';
import { contentOf } from './files';
import { addUploadSize } from './formSize';

export type LocalFile = { uri: string; name: string };

/** Adds a file to a form. The file's type is derived from `name`. Throws if the file no longer exists. */
export async function appendFile(form: FormData, field: string, { uri, name }: LocalFile) {
  const content = await contentOf(uri);
  const type = getMimeTypeFromExt(getExtFromName(name));
  // Expo's `fetch` percent-encodes file names, and the server doesn't decode them. Field names are not encoded, so the
  // file name is added to the field name.
  const fieldWithFileName = `${field}"; filename="${name.replace(/["\r\n]/g, '_')}`;
  form.append(
    fieldWithFileName,
    Object.defineProperties(content, { name: { value: undefined }, type: { value: type } }),
  );
  addUploadSize(form, content.size);
}
