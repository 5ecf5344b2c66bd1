/** Tags and entities: titles are shown in places that would take them for HTML. */
const HTML = /<\w*>|<[\w\s="\-:/.%;]*>|&\w{1,6};/g;
const NOT_IN_TAGS = /[^\w\s.-]/g;

const ESCAPED: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '\n': '<br>' };
/** Posts are HTML: what was typed reads as it was typed, with its lines. */
export const htmlOf = (typed: string) =>
  typed.replace(/[&<>\n]/g, (letter) => ESCAPED[letter] ?? letter);

/** A title without HTML. */
export const withoutHtml = (text: string) => text.replace(HTML, '');

/** Each tag once. */
export function withTag(tags: string[], text: string) {
  const tag = text.trim().toLowerCase();
  return tag ? [...new Set([...tags, tag])] : tags;
}

/** A tag without special characters; the hash before it may stay. */
export function plainTag(text: string) {
  const hash = text.startsWith('#') ? '#' : '';
  return hash + text.slice(hash.length).replace(NOT_IN_TAGS, '');
}
