/** Tags and entities: titles are shown in places that would take them for HTML. */
const HTML = /<\w*>|<[\w\s="\-:/.%;]*>|&\w{1,6};/g;
const NOT_IN_TAGS = /[^\w\s.-]/g;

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
