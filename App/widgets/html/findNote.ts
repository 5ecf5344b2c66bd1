import type { HtmlElement, HtmlNode } from './parseHtml';

const BLOCK = /^(?:p|div|li|dd|dt|td|th|h[1-6]|blockquote|pre|figcaption)$/;

/**
 * Finds the target of a link within the text, e.g. a footnote. Returns the smallest block around the element whose
 * `anchor` is `name`, or undefined if there is none.
 */
export function findNote(
  nodes: readonly HtmlNode[],
  name: string,
  block?: HtmlElement,
): HtmlElement | undefined {
  for (const node of nodes) {
    if (typeof node === 'string') continue;
    const closestBlock = BLOCK.test(node.tag) ? node : block;
    const note =
      node.anchor === name ? (closestBlock ?? node) : findNote(node.children, name, closestBlock);
    if (note) return note;
  }
  return undefined;
}
