// The tags, attributes and styles allowed in HTML from users and servers. Unknown tags are removed, but their content
// is shown.

const splitWords = (text: string) => text.trim().split(/\s+/);

/** Tags that are removed together with their content. */
export const CUSTOM_IGNORED_TAGS = splitWords(`
  head script style title template frameset noframes noembed track embed object applet
  param canvas svg noscript xmp plaintext button datalist fieldset form input label legend meter
  optgroup option output progress select textarea details dialog menu menuitem summary
`);

const TEXT_TAGS = splitWords(`
  p div span br hr h1 h2 h3 h4 h5 h6 blockquote pre a b strong i em u s del ins sub sup small mark
  big code abbr dfn cite q kbd samp var wbr ruby rt rp bdi bdo ul ol li dl dt dd figure figcaption table
  caption colgroup col thead tbody tfoot tr td th
`);

/** Tags that are replaced by another one: outdated tags, and blocks that are shown like a `div`. */
export const REPLACED_TAGS = new Map([
  ...splitWords('section article header footer main aside nav address center hgroup search').map(
    (tag) => [tag, 'div'] as const,
  ),
  ['strike', 's'],
  ['tt', 'code'],
  ['font', 'span'],
  ['acronym', 'abbr'],
  ['dir', 'ul'],
]);
const FORMULA_TAGS = splitWords(`
  math semantics mrow mi mn mo ms mtext mspace mfrac msqrt mroot mstyle merror mpadded mphantom
  msub msup msubsup munder mover munderover mmultiscripts mprescripts mtable mtr mtd menclose
`);

export const MEDIA_TAGS = ['audio', 'video', 'img', 'doc'];

const GLOBAL_ATTRIBUTES = ['lang', 'dir', 'title'];
const FORMULA_ATTRIBUTES = [
  'display',
  'mathvariant',
  'stretchy',
  'fence',
  'separator',
  'form',
  'accent',
];
const ATTRIBUTES_BY_TAG: Record<string, string[]> = {
  a: ['href'],
  img: ['src', 'alt', 'width', 'height'],
  audio: ['src'],
  video: ['src', 'poster'],
  td: ['colspan', 'rowspan'],
  th: ['colspan', 'rowspan', 'scope'],
  mspace: ['width'],
  mtd: ['columnspan', 'rowspan'],
};

/** Allowed tags, each with its allowed attributes. */
export const ALLOWED_TAGS = new Map([
  ...[...TEXT_TAGS, ...MEDIA_TAGS].map(
    (tag) => [tag, new Set([...GLOBAL_ATTRIBUTES, ...(ATTRIBUTES_BY_TAG[tag] ?? [])])] as const,
  ),
  ...FORMULA_TAGS.map(
    (tag) => [tag, new Set([...FORMULA_ATTRIBUTES, ...(ATTRIBUTES_BY_TAG[tag] ?? [])])] as const,
  ),
]);

const SIDES = ['', '-top', '-right', '-bottom', '-left'];

/**
 * Allowed CSS properties. The size, font, weight and alignment of text can't be set in HTML: they follow the app's
 * design and the text size that the user has selected.
 */
export const ALLOWED_STYLES = new Set([
  ...splitWords('color background background-color font-style letter-spacing line-height'),
  ...splitWords('text-decoration text-decoration-line text-indent text-transform'),
  ...splitWords('margin-left list-style-type vertical-align border-radius'),
  ...SIDES.flatMap((side) => [
    `padding${side}`,
    ...['', '-width', '-style', '-color'].map((part) => `border${side}${part}`),
  ]),
]);

/** Patterns of allowed URLs. A `javascript:` URL, for example, would run with the permissions of the app. */
export const ALLOWED_IFRAME_URL = /^https?:/i;
export const ALLOWED_MEDIA_URL = /^(?:https?|file):|^data:(?:image|audio|video)\//i;
