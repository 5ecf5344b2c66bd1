import type { HtmlElement, HtmlNode } from './parseHtml';
import { MEDIA_TAGS } from './tags';

/** A text is divided into pieces: each is either continuous text, or a single picture, video, sound or document. */
export type Piece = { text: HtmlNode[] } | { media: HtmlElement };

const isBlank = (node: HtmlNode): boolean =>
  typeof node === 'string'
    ? node.trim() === ''
    : node.tag !== 'hr' && node.children.length > 0 && node.children.every(isBlank);

function addText(pieces: Piece[], node: HtmlNode) {
  const last = pieces.at(-1);
  if (last && 'text' in last) last.text.push(node);
  else pieces.push({ text: [node] });
}

/** Copies the URL of a link to the picture inside the link, because the two will be separated. */
function copyLinkUrl(media: HtmlElement, { tag, attributes: { href } }: HtmlElement): HtmlElement {
  if (tag !== 'a' || media.tag !== 'img' || !href) return media;
  return { ...media, attributes: { ...media.attributes, href } };
}

/**
 * Splits an element at each picture, video, sound or document in it. A paragraph with a picture becomes a paragraph,
 * the picture, and another paragraph.
 */
function splitElement(element: HtmlElement): Piece[] {
  let isFirst = true;
  return splitNodes(element.children).map((piece) => {
    if ('media' in piece) return { media: copyLinkUrl(piece.media, element) };
    const { hasMedia: _, ...rest } = element;
    const part: HtmlElement = { ...rest, children: piece.text };
    // Don't repeat the number of a list item that is continued after a picture.
    if (element.tag === 'li' && !isFirst) part.style = { ...part.style, listStyleType: 'none' };
    isFirst = false;
    return { text: [part] };
  });
}

function splitNodes(nodes: HtmlNode[]): Piece[] {
  const pieces: Piece[] = [];
  for (const node of nodes) {
    if (typeof node === 'string' || (!node.hasMedia && !MEDIA_TAGS.includes(node.tag))) {
      addText(pieces, node);
    } else if (MEDIA_TAGS.includes(node.tag)) {
      pieces.push({ media: node });
    } else if (node.tag === 'table') {
      // A table can't be split: its pictures stay in their cells.
      addText(pieces, node);
    } else {
      for (const piece of splitElement(node)) {
        if ('media' in piece) pieces.push(piece);
        else for (const part of piece.text) addText(pieces, part);
      }
    }
  }
  return pieces;
}

export const splitAtMedia = (nodes: HtmlNode[]) =>
  splitNodes(nodes).filter((piece) => 'media' in piece || !piece.text.every(isBlank));
