import { useEffect, useMemo, useState } from 'react';
import { shownAddress } from '../../platform/files/Utils';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { localCopy } from '../media/useLocalCopy';
import type { HtmlElement, HtmlNode } from './parseHtml';

const mediaIn = (nodes: HtmlNode[]): HtmlElement[] =>
  nodes.flatMap((node) =>
    typeof node === 'string'
      ? []
      : [...(node.attributes.src ? [node] : []), ...mediaIn(node.children)],
  );

const withPlaces = (nodes: HtmlNode[], places: Record<string, string>): HtmlNode[] =>
  nodes.map((node) => {
    if (typeof node === 'string') return node;
    const { src, ...others } = node.attributes;
    const place = src && places[src];
    const attributes = place ? { ...others, src: place } : others;
    return { ...node, attributes, children: withPlaces(node.children, places) };
  });

/**
 * A text whose pictures, films and sounds come from this device where it has them: a web view cannot look for them
 * itself. Each stands without an address until its place is known.
 */
export function useLocalMedia(nodes: HtmlNode[]): HtmlNode[] {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const [mayDownload] = useState(useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false);
  const [places, setPlaces] = useState<Record<string, string>>({});
  const media = useMemo(() => mediaIn(nodes), [nodes]);
  useEffect(() => {
    let isCurrent = true;
    for (const { tag, attributes } of media) {
      const { src = '' } = attributes;
      void localCopy(src, tag === 'img' && mayDownload && isOnline)
        .then(shownAddress)
        .then(({ shown }) => isCurrent && setPlaces((known) => ({ ...known, [src]: shown })));
    }
    return () => {
      isCurrent = false;
    };
  }, [media, mayDownload, isOnline]);
  return useMemo(() => (media.length ? withPlaces(nodes, places) : nodes), [media, nodes, places]);
}
