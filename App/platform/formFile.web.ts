import type { LocalFile } from './formFile';

export async function appendFile(form: FormData, field: string, { uri, type, name }: LocalFile) {
  const bytes = await (await fetch(uri)).blob();
  form.append(field, new File([bytes], name, { type }));
}
