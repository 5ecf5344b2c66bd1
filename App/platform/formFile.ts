import { File } from 'expo-file-system';

export type LocalFile = { uri: string; type: string; name: string };

/** Adds a file of this device to a form. */
export async function appendFile(form: FormData, field: string, { uri, type, name }: LocalFile) {
  // A local copy may be named otherwise than the file that was picked.
  const named = { name: { value: name }, type: { value: type } };
  form.append(field, Object.defineProperties(new File(uri), named));
}
