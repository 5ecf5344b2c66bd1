// Converts HTML from users and servers to a tree of allowed elements. Only this tree is rendered, never the HTML
// itself, so the HTML cannot run scripts or change the rest of the page.
import { Parser } from 'htmlparser2';
import { ALLOWED_LINK } from '../../platform/allowedLink';
import { DOCUMENT_EXTENSIONS, getExtFromName } from '../../platform/files/fileNames';
import { AppConfig } from '../../shell/store/Config';
import {
  ALLOWED_IFRAME_URL,
  ALLOWED_MEDIA_URL,
  ALLOWED_STYLES,
  ALLOWED_TAGS,
  CUSTOM_IGNORED_TAGS,
  MEDIA_TAGS,
  REPLACED_TAGS,
} from './tags';

export type HtmlElement = {
  tag: string;
  attributes: Record<string, string>;
  style?: Record<string, string>;
  children: HtmlNode[];
  /** The element's `id` or `name`, to which links within the text refer. */
  anchor?: string;
  /** True if the element contains a picture, video, sound or document, at any depth. */
  hasMedia?: true;
};
export type HtmlNode = string | HtmlElement;

/**
 * Maximum depth of nested elements. Normal texts are never nested deeper, and a browser would need very long to lay out
 * such a text.
 */
const MAX_DEPTH = 200;
const TOO_DEEP_ERROR = new Error('The text is nested too deeply');

/** Resolves a relative URL against `base`; other URLs stay unchanged. Returns '' if the result is invalid. */
function toAbsoluteUrl(url: string, base: string) {
  if (url.startsWith('#')) return url;
  if (/^[a-z][a-z\d+.-]*:/i.test(url)) return url;
  try {
    return new URL(url, base).href;
  } catch {
    return '';
  }
}

/** The attributes that contain a URL, each with the pattern of allowed URLs and the base of relative URLs. */
const URL_ATTRIBUTES: Record<string, { allowed: RegExp; base: () => string }> = {
  src: { allowed: ALLOWED_MEDIA_URL, base: () => AppConfig.assetUrl },
  poster: { allowed: ALLOWED_MEDIA_URL, base: () => AppConfig.assetUrl },
  href: { allowed: ALLOWED_LINK, base: () => AppConfig.webAppApi },
};

function filterAttributes(tag: string, givenAttributes: Record<string, string>) {
  const allowedNames = ALLOWED_TAGS.get(tag);
  const allowed: Record<string, string> = {};
  for (const [name, value] of Object.entries(givenAttributes)) {
    if (!allowedNames?.has(name)) continue;
    const rule = URL_ATTRIBUTES[name];
    const text = rule ? toAbsoluteUrl(value.trim(), rule.base()) : value;
    const isLinkWithinText = name === 'href' && text.startsWith('#');
    if (!rule || isLinkWithinText || rule.allowed.test(text)) allowed[name] = text;
  }
  return allowed;
}

/** Converts the name of a CSS property to the one in React, e.g. "border-top" to "borderTop". */
const toCamelCase = (name: string) =>
  name.replace(/-(.)/g, (_, letter: string) => letter.toUpperCase());

function filterStyle(text: string) {
  const allowed: [string, string][] = [];
  for (const declaration of text.split(';')) {
    const [property = '', given = ''] = declaration.split(/:(.*)/s);
    const name = property.trim().toLowerCase();
    const value = given.replace(/!important\s*$/i, '').trim();
    if (ALLOWED_STYLES.has(name) && /^[\w\s#.,%()+-]+$/.test(value) && !/url/i.test(value))
      allowed.push([toCamelCase(name), value]);
  }
  return allowed.length > 0 ? Object.fromEntries(allowed) : undefined;
}

/**
 * Returns a link that replaces an embedded page (`iframe`), usually a video: within the app, pages of other sites could
 * do harm. Returns null if the URL is not allowed.
 */
function createIframeLink({ src = '', title }: Record<string, string>): HtmlElement | null {
  const href = toAbsoluteUrl(src.trim(), AppConfig.assetUrl);
  if (!src || !ALLOWED_IFRAME_URL.test(href)) return null;
  const text = title ? `Play video: ${title}` : 'Play video';
  const link = { tag: 'a', attributes: { href }, children: [text] };
  return { tag: 'figure', attributes: {}, children: [link] };
}

function toElement(
  originalTag: string,
  givenAttributes: Record<string, string>,
): HtmlElement | null {
  const tag = REPLACED_TAGS.get(originalTag) ?? originalTag;
  if (tag === 'iframe') return createIframeLink(givenAttributes);
  if (!ALLOWED_TAGS.has(tag)) return null;
  const element: HtmlElement = {
    tag,
    attributes: filterAttributes(tag, givenAttributes),
    children: [],
  };
  const { color = '' } = originalTag === 'font' ? givenAttributes : {};
  const style = filterStyle(`${color && `color: ${color};`}${givenAttributes.style ?? ''}`);
  if (style) element.style = style;
  const anchor = givenAttributes.id || givenAttributes.name;
  if (anchor) element.anchor = anchor;
  return element;
}

/** Replaces some elements by another one, depending on their content or style. */
function replaceElement(element: HtmlElement, originalStyle = ''): HtmlElement {
  const { tag, attributes, children } = element;
  const [first] = children;
  if (tag === 'p' && typeof first === 'string' && /^_{3,}$/.test(first)) {
    return { tag: 'hr', attributes: {}, children: [] };
  }
  if (tag === 'a' && DOCUMENT_EXTENSIONS.includes(getExtFromName(attributes.href ?? ''))) {
    return { tag: 'doc', attributes, children: [] };
  }
  if (tag === 'span' && originalStyle.includes('text-decoration: line-through')) {
    // Set `textDecoration`, too: the span may also be underlined, and its parsed style then has only "underline", which
    // would override the strike-through of the `s` tag.
    return { ...element, tag: 's', style: { ...element.style, textDecoration: 'line-through' } };
  }
  if (tag === 'span' && originalStyle.includes('text-decoration: underline')) {
    return { ...element, tag: 'u' };
  }
  return element;
}

/**
 * Numbers the items of a list explicitly: if a picture splits the list into two, the second one would otherwise start
 * at 1 again.
 */
function setItemNumbers(list: HtmlElement) {
  let number = 0;
  for (const child of list.children) {
    if (typeof child === 'string' || child.tag !== 'li') continue;
    number += 1;
    child.attributes.value = `${number}`;
  }
}

/** Letters of Arabic, Hebrew and other scripts that are written from right to left. */
const RIGHT_TO_LEFT = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;
const TAGS_WITH_DIRECTION = /^(?:p|div|ul|ol|dl|h[1-6]|blockquote|pre|table|td|th)$/;

/**
 * Sets `dir="auto"` on each block, so that the browser takes the block's direction from its first letter. Only needed
 * if the text has letters that are written from right to left.
 */
function setDirections(nodes: HtmlNode[]) {
  for (const node of nodes) {
    if (typeof node === 'string') continue;
    if (TAGS_WITH_DIRECTION.test(node.tag)) node.attributes.dir ??= 'auto';
    setDirections(node.children);
  }
}

function addText(children: HtmlNode[], text: string) {
  const last = children.at(-1);
  if (typeof last === 'string') children[children.length - 1] = last + text;
  else children.push(text);
}

/**
 * A tag that has not been closed yet. `element` is null if the tag itself is left out. The tag's content is added to
 * the list `children`, which is null if the content is left out, too.
 */
type OpenTag = { element: HtmlElement | null; children: HtmlNode[] | null; style?: string };

function parseTree(html: string, ignored: Set<string>): HtmlNode[] {
  const root: HtmlNode[] = [];
  let isRightToLeft = false;
  const openTags: OpenTag[] = [{ element: null, children: root }];
  const getInnermostTag = () => openTags.at(-1) ?? { element: null, children: root };
  const parser = new Parser({
    onopentag(tag, givenAttributes) {
      if (openTags.length > MAX_DEPTH) throw TOO_DEEP_ERROR;
      const parent = getInnermostTag();
      // The URL of a video or sound may be in a `source` element.
      if (tag === 'source' && parent.element && !parent.element.attributes.src) {
        Object.assign(
          parent.element.attributes,
          filterAttributes(parent.element.tag, givenAttributes),
        );
      }
      const isLeftOut = parent.children === null || ignored.has(tag);
      const element = isLeftOut ? null : toElement(tag, givenAttributes);
      const isIframe = tag === 'iframe';
      const children = isLeftOut || isIframe ? null : (element?.children ?? parent.children);
      openTags.push({ element, children, style: givenAttributes.style });
    },
    ontext(text) {
      const { children } = getInnermostTag();
      isRightToLeft ||= RIGHT_TO_LEFT.test(text);
      if (children) addText(children, text);
    },
    onclosetag() {
      const { element, style } = openTags.pop() ?? {};
      const parent = getInnermostTag();
      if (!element || !parent.children) return;
      if (element.tag === 'ol') setItemNumbers(element);
      const finalElement = replaceElement(element, style);
      parent.children.push(finalElement);
      if (!MEDIA_TAGS.includes(finalElement.tag) && !finalElement.hasMedia) return;
      const enclosingTag = openTags.findLast((openTag) => openTag.element);
      if (enclosingTag?.element) enclosingTag.element.hasMedia = true;
    },
  });
  parser.end(html);
  if (isRightToLeft) setDirections(root);
  return root;
}

/** Removes all tags from a text whose elements are nested too deeply. */
function removeTags(html: string) {
  const lines = html.replace(/<(?:br|\/(?:p|div|li|h\d|tr|blockquote))\b[^<>]*>/gi, '\n');
  return lines.replace(/<[^<>]*>/g, '').replace(/\s*\n\s*/g, '\n');
}

export function parseHtml(html: string, ignoredTags: readonly string[] = []): HtmlNode[] {
  const ignored = new Set([...CUSTOM_IGNORED_TAGS, ...ignoredTags]);
  try {
    return parseTree(html, ignored);
  } catch (error) {
    if (error !== TOO_DEEP_ERROR) throw error;
    const children = parseTree(removeTags(html), ignored);
    return [{ tag: 'pre', attributes: {}, children }];
  }
}
