import { getExtFromName, getMimeTypeFromExt } from './fileNames';
import { contentOf } from './files';
import type { LocalFile } from './formFile';
import { addUploadSize } from './formSize';

export async function appendFile(form: FormData, field: string, { uri, name }: LocalFile) {
  const content = await contentOf(uri);
  const type = getMimeTypeFromExt(getExtFromName(name));
  form.append(field, new File([content], name, { type }));
  addUploadSize(form, content.size);
}
