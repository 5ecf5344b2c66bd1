const sizes = new WeakMap<FormData, number>();

/** Returns the size of all files in a form, in bytes. `FormData` itself doesn't know it. */
export const sizeOf = (form: FormData) => sizes.get(form) ?? 0;
export const addSize = (form: FormData, bytes: number) => sizes.set(form, sizeOf(form) + bytes);
