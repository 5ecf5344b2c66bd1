import { contentOf } from './files';
import type { LocalFile } from './formFile';

export async function appendFile(form: FormData, field: string, { uri, type, name }: LocalFile) {
  form.append(field, new File([await contentOf(uri)], name, { type }));
}
