/** Matches HTML tags and entities. They are removed from titles, because some pages render titles as HTML. */
const HTML_PATTERN = /<\w*>|<[\w\s="\-:/.%;]*>|&\w{1,6};/g;
const SPECIAL_CHARACTERS = /[^\w\s.-]/g;

const HTML_ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '\n': '<br>',
};
/** Converts typed text to HTML, in which posts are sent: escapes special characters, and keeps line breaks. */
export const toHtml = (typed: string) =>
  typed.replace(/[&<>\n]/g, (character) => HTML_ESCAPES[character] ?? character);

export const removeHtml = (text: string) => text.replace(HTML_PATTERN, '');

/** Adds a tag in lower case, unless the text is blank or the list already contains the tag. */
export function addTag(tags: string[], text: string) {
  const tag = text.trim().toLowerCase();
  return tag ? [...new Set([...tags, tag])] : tags;
}

/** Removes special characters from a tag, except a hash at its beginning. */
export function removeSpecialCharacters(text: string) {
  const hash = text.startsWith('#') ? '#' : '';
  return hash + text.slice(hash.length).replace(SPECIAL_CHARACTERS, '');
}
