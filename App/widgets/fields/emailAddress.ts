const NAME_PATTERN = String.raw`(?:[^\s@<>()[\]\\.,;:"]+(?:\.[^\s@<>()[\]\\.,;:"]+)*|".+")`;
const HOST_PATTERN = String.raw`(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-zA-Z\d-]+\.)+[a-zA-Z]{2,})`;
const EMAIL_PATTERN = new RegExp(`^${NAME_PATTERN}@${HOST_PATTERN}$`);

export const isEmailAddress = (text: string): boolean => EMAIL_PATTERN.test(text);

/** Ignores case, and spaces at both ends. */
export const isSameEmail = (one: string, other: string): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase();
