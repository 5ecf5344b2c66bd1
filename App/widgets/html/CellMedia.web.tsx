import { createElement } from 'react';
import { useShownAddress } from '../../platform/Utils';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { useLocalCopy } from '../media/useLocalCopy';
import type { HtmlElement } from './parseHtml';

/** A picture, film or sound in the cell of a table, from its copy on this device when there is one. */
export function CellMedia({ element: { tag, attributes } }: { element: HtmlElement }) {
  const { src = '', poster: _, ...others } = attributes;
  const mayDownload = useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false;
  const shown = useShownAddress(useLocalCopy(src, mayDownload));
  return createElement(tag, { ...others, src: shown, controls: tag === 'img' ? undefined : true });
}
