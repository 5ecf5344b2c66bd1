/** More would not help. */
const MOST = 5;

/** What is wrong with a text that the service has refused for its words; nothing when it was not for them. */
export const restrictedWords = (words: string[] | undefined, kind = 'Words') =>
  words?.length
    ? `Following Restricted ${kind} have found: ${words.slice(0, MOST).join(',')}`
    : undefined;
