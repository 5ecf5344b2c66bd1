/** A random id of 36 characters. */
export const randomUUID = (): string => crypto.randomUUID();
