// Text from outside becomes a tree of what may be shown, and only that tree is ever drawn: whatever the text holds,
// nothing of it reaches the page as markup.
import { Parser } from 'htmlparser2';
import { DOCUMENT_EXTENSIONS, getExtFromName } from '../../platform/files/fileNames';
import { LINK_ADDRESS } from '../../platform/linkAddress';
import { AppConfig } from '../../shell/store/Config';
import {
  CUSTOM_IGNORED_TAGS,
  FRAME_ADDRESS,
  MEDIA_ADDRESS,
  MEDIA_TAGS,
  OTHER_NAMES,
  SHOWN_STYLES,
  SHOWN_TAGS,
} from './tags';

export type HtmlElement = {
  tag: string;
  attributes: Record<string, string>;
  style?: Record<string, string>;
  children: HtmlNode[];
  /** By this name links within the text know it. */
  anchor?: string;
  /** It holds a picture, player or document somewhere. */
  hasMedia?: true;
};
export type HtmlNode = string | HtmlElement;

/** Nobody writes deeper, and a browser needs ages to lay it out. */
const DEEPEST = 200;
const TOO_DEEP = new Error('The text is nested too deeply');

/** Addresses without a host were written on the product's own site. */
function whole(address: string, base: string) {
  if (address.startsWith('#')) return address;
  if (/^[a-z][a-z\d+.-]*:/i.test(address)) return address;
  try {
    return new URL(address, base).href;
  } catch {
    return '';
  }
}

/** The ones that hold an address: where they may lead, and what they are relative to. */
const ADDRESSES: Record<string, { allowed: RegExp; base: () => string }> = {
  src: { allowed: MEDIA_ADDRESS, base: () => AppConfig.assetUrl },
  poster: { allowed: MEDIA_ADDRESS, base: () => AppConfig.assetUrl },
  href: { allowed: LINK_ADDRESS, base: () => AppConfig.webAppApi },
};

function keptAttributes(tag: string, given: Record<string, string>) {
  const known = SHOWN_TAGS.get(tag);
  const kept: Record<string, string> = {};
  for (const [name, value] of Object.entries(given)) {
    if (!known?.has(name)) continue;
    const rule = ADDRESSES[name];
    const text = rule ? whole(value.trim(), rule.base()) : value;
    const isNote = name === 'href' && text.startsWith('#');
    if (!rule || isNote || rule.allowed.test(text)) kept[name] = text;
  }
  return kept;
}

/** As the toolkit calls it: "border-top" is `borderTop`. */
const camelCased = (name: string) =>
  name.replace(/-(.)/g, (_, letter: string) => letter.toUpperCase());

function keptStyle(text: string) {
  const kept: [string, string][] = [];
  for (const declaration of text.split(';')) {
    const [property = '', given = ''] = declaration.split(/:(.*)/s);
    const name = property.trim().toLowerCase();
    const value = given.replace(/!important\s*$/i, '').trim();
    if (SHOWN_STYLES.has(name) && /^[\w\s#.,%()+-]+$/.test(value) && !/url/i.test(value))
      kept.push([camelCased(name), value]);
  }
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
}

/** Films of other sites stand in frames. Such a page is opened by itself: within ours it could do harm. */
function linkOf({ src = '', title }: Record<string, string>): HtmlElement | null {
  const href = whole(src.trim(), AppConfig.assetUrl);
  if (!src || !FRAME_ADDRESS.test(href)) return null;
  const text = title ? `Play video: ${title}` : 'Play video';
  const link = { tag: 'a', attributes: { href }, children: [text] };
  return { tag: 'figure', attributes: {}, children: [link] };
}

function elementOf(written: string, given: Record<string, string>): HtmlElement | null {
  const tag = OTHER_NAMES.get(written) ?? written;
  if (tag === 'iframe') return linkOf(given);
  if (!SHOWN_TAGS.has(tag)) return null;
  const element: HtmlElement = { tag, attributes: keptAttributes(tag, given), children: [] };
  const { color = '' } = written === 'font' ? given : {};
  const style = keptStyle(`${color && `color: ${color};`}${given.style ?? ''}`);
  if (style) element.style = style;
  const anchor = given.id || given.name;
  if (anchor) element.anchor = anchor;
  return element;
}

/** What some elements are shown as. */
function rewritten(element: HtmlElement, writtenStyle = ''): HtmlElement {
  const { tag, attributes, children } = element;
  const [first] = children;
  if (tag === 'p' && typeof first === 'string' && /^_{3,}$/.test(first)) {
    return { tag: 'hr', attributes: {}, children: [] };
  }
  if (tag === 'a' && DOCUMENT_EXTENSIONS.includes(getExtFromName(attributes.href ?? ''))) {
    return { tag: 'doc', attributes, children: [] };
  }
  if (tag === 'span' && writtenStyle.includes('text-decoration: line-through')) {
    // Whatever else it says of its lines would take this one away.
    return { ...element, tag: 's', style: { ...element.style, textDecoration: 'line-through' } };
  }
  if (tag === 'span' && writtenStyle.includes('text-decoration: underline')) {
    return { ...element, tag: 'u' };
  }
  return element;
}

/** Every number is given, so that a list that a picture interrupts goes on counting. */
function numbered(list: HtmlElement) {
  let number = 0;
  for (const child of list.children) {
    if (typeof child === 'string' || child.tag !== 'li') continue;
    number += 1;
    child.attributes.value = `${number}`;
  }
}

/** Arabic, Hebrew and their neighbours. */
const RIGHT_TO_LEFT = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;
const DIRECTED = /^(?:p|div|ul|ol|dl|h[1-6]|blockquote|pre|table|td|th)$/;

/** In a text of two directions each block reads in that of its own first letter. */
function giveDirections(nodes: HtmlNode[]) {
  for (const node of nodes) {
    if (typeof node === 'string') continue;
    if (DIRECTED.test(node.tag)) node.attributes.dir ??= 'auto';
    giveDirections(node.children);
  }
}

function addText(children: HtmlNode[], text: string) {
  const last = children.at(-1);
  if (typeof last === 'string') children[children.length - 1] = last + text;
  else children.push(text);
}

/** One open tag: an element that is shown, one of which only the text is, or one that is left out with its content. */
type Frame = { element: HtmlElement | null; children: HtmlNode[] | null; style?: string };

function treeOf(html: string, ignored: Set<string>): HtmlNode[] {
  const root: HtmlNode[] = [];
  let isRightToLeft = false;
  const open: Frame[] = [{ element: null, children: root }];
  const top = () => open.at(-1) ?? { element: null, children: root };
  const parser = new Parser({
    onopentag(tag, given) {
      if (open.length > DEEPEST) throw TOO_DEEP;
      const parent = top();
      // A player's address may stand in an element of its own.
      if (tag === 'source' && parent.element && !parent.element.attributes.src) {
        Object.assign(parent.element.attributes, keptAttributes(parent.element.tag, given));
      }
      const isLeftOut = parent.children === null || ignored.has(tag);
      const element = isLeftOut ? null : elementOf(tag, given);
      const isFrame = tag === 'iframe';
      const children = isLeftOut || isFrame ? null : (element?.children ?? parent.children);
      open.push({ element, children, style: given.style });
    },
    ontext(text) {
      const { children } = top();
      isRightToLeft ||= RIGHT_TO_LEFT.test(text);
      if (children) addText(children, text);
    },
    onclosetag() {
      const { element, style } = open.pop() ?? {};
      const parent = top();
      if (!element || !parent.children) return;
      if (element.tag === 'ol') numbered(element);
      const shown = rewritten(element, style);
      parent.children.push(shown);
      if (!MEDIA_TAGS.includes(shown.tag) && !shown.hasMedia) return;
      const holder = open.findLast((frame) => frame.element);
      if (holder?.element) holder.element.hasMedia = true;
    },
  });
  parser.end(html);
  if (isRightToLeft) giveDirections(root);
  return root;
}

/** Without any markup, for a text that cannot be shown as it is. */
function plainText(html: string) {
  const lines = html.replace(/<(?:br|\/(?:p|div|li|h\d|tr|blockquote))\b[^<>]*>/gi, '\n');
  return lines.replace(/<[^<>]*>/g, '').replace(/\s*\n\s*/g, '\n');
}

export function parseHtml(html: string, ignoredTags: readonly string[] = []): HtmlNode[] {
  const ignored = new Set([...CUSTOM_IGNORED_TAGS, ...ignoredTags]);
  try {
    return treeOf(html, ignored);
  } catch (error) {
    if (error !== TOO_DEEP) throw error;
    const children = treeOf(plainText(html), ignored);
    return [{ tag: 'pre', attributes: {}, children }];
  }
}
