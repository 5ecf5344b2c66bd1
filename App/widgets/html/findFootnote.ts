import type { HtmlElement, HtmlNode } from './parseHtml';

const BLOCK_TAG = /^(?:p|div|li|dd|dt|td|th|h[1-6]|blockquote|pre|figcaption)$/;

/**
 * Finds the target of a link within the text, e.g. a footnote. Returns the smallest block around the element with this
 * `anchor`, or undefined if there is none.
 */
export function findFootnote(
  nodes: readonly HtmlNode[],
  anchor: string,
  block?: HtmlElement,
): HtmlElement | undefined {
  for (const node of nodes) {
    if (typeof node === 'string') continue;
    const closestBlock = BLOCK_TAG.test(node.tag) ? node : block;
    const note =
      node.anchor === anchor
        ? (closestBlock ?? node)
        : findFootnote(node.children, anchor, closestBlock);
    if (note) return note;
  }
  return undefined;
}
