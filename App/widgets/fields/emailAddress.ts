const NAME = String.raw`(?:[^\s@<>()[\]\\.,;:"]+(?:\.[^\s@<>()[\]\\.,;:"]+)*|".+")`;
const HOST = String.raw`(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-zA-Z\d-]+\.)+[a-zA-Z]{2,})`;
const ADDRESS = new RegExp(`^${NAME}@${HOST}$`);

export const isEmailAddress = (text: string): boolean => ADDRESS.test(text);

/** Ignores case, and spaces at both ends. */
export const isSameEmail = (one: string, other: string): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase();
