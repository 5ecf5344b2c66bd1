const sizes = new WeakMap<FormData, number>();

/** Returns the size of all files in a form, in bytes. `FormData` itself doesn't know it. */
export const uploadSizeOf = (form: FormData) => sizes.get(form) ?? 0;
export const addUploadSize = (form: FormData, bytes: number) =>
  sizes.set(form, uploadSizeOf(form) + bytes);
