import type { HtmlElement, HtmlNode } from './parseHtml';
import { MEDIA_TAGS } from './tags';

/** A run of text is drawn as one; between two runs stand pictures, players and documents. */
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

/** A picture in a link leads where that leads. */
function linked(media: HtmlElement, { tag, attributes: { href } }: HtmlElement): HtmlElement {
  if (tag !== 'a' || media.tag !== 'img' || !href) return media;
  return { ...media, attributes: { ...media.attributes, href } };
}

/** An element around a picture becomes two: what stands before it, and what follows. */
function cut(element: HtmlElement): Piece[] {
  let isFirst = true;
  return split(element.children).map((piece) => {
    if ('media' in piece) return { media: linked(piece.media, element) };
    const { hasMedia: _, ...rest } = element;
    const part: HtmlElement = { ...rest, children: piece.text };
    // The rest of an item has no number of its own.
    if (element.tag === 'li' && !isFirst) part.style = { ...part.style, listStyleType: 'none' };
    isFirst = false;
    return { text: [part] };
  });
}

function split(nodes: HtmlNode[]): Piece[] {
  const pieces: Piece[] = [];
  for (const node of nodes) {
    if (typeof node === 'string' || (!node.hasMedia && !MEDIA_TAGS.includes(node.tag))) {
      addText(pieces, node);
    } else if (MEDIA_TAGS.includes(node.tag)) {
      pieces.push({ media: node });
    } else if (node.tag === 'table') {
      // The cells keep their pictures: a table cannot be cut.
      addText(pieces, node);
    } else {
      for (const piece of cut(node)) {
        if ('media' in piece) pieces.push(piece);
        else for (const part of piece.text) addText(pieces, part);
      }
    }
  }
  return pieces;
}

export const piecesOf = (nodes: HtmlNode[]) =>
  split(nodes).filter((piece) => 'media' in piece || !piece.text.every(isBlank));
