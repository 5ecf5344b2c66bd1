const sizes = new WeakMap<FormData, number>();

/** The bytes of the files in a form, which cannot be asked for them. */
export const sizeOf = (form: FormData) => sizes.get(form) ?? 0;
export const addSize = (form: FormData, bytes: number) => sizes.set(form, sizeOf(form) + bytes);
