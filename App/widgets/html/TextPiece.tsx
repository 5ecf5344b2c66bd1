import { useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { isIos } from '../../platform/device';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { embeddedWebViewProps } from './embeddedWebViewProps';
import { getWebViewUrl } from './getWebViewUrl';
import HtmlText from './HtmlText';
import { canRenderNatively, NativeText } from './NativeText';
import type { HtmlNode } from './parseHtml';

export type TextPieceProps = {
  nodes: HtmlNode[];
  fontSize: number;
  color: string;
  onLink: (url: string) => void;
};

export const TextPiece = (text: TextPieceProps) =>
  text.nodes.every(canRenderNatively) ? <NativeText {...text} /> : <WebViewText {...text} />;

function WebViewText({ nodes, fontSize, color, onLink }: TextPieceProps) {
  const { fontScale } = useWindowDimensions();
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  // Keep the setting's value from the first render: a change should only affect texts that are opened later.
  const [mayDownload] = useState(useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false);
  return (
    <HtmlText
      nodes={nodes}
      // Android's web view already applies the system's font scale.
      fontSize={isIos ? fontSize * fontScale : fontSize}
      color={color}
      onLink={async (url) => onLink(url)}
      isOnline={isOnline}
      findMediaUrl={(url, tag, online = false) => getWebViewUrl(url, tag, mayDownload && online)}
      dom={{ ...embeddedWebViewProps, matchContents: true }}
    />
  );
}
