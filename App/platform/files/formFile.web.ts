import { contentOf } from './files';
import type { LocalFile } from './formFile';
import { addSize } from './formSize';

export async function appendFile(form: FormData, field: string, { uri, type, name }: LocalFile) {
  const content = await contentOf(uri);
  form.append(field, new File([content], name, { type }));
  addSize(form, content.size);
}
