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
  // Keep the value from the first render: if the user changes the download setting, this should only affect texts that
  // are opened later.
  const [mayDownload] = useState(useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false);
  return (
    <HtmlText
      nodes={nodes}
      // Apply the system's font scale only on iOS: Android's web view does this itself.
      fontSize={isIos ? fontSize * fontScale : fontSize}
      color={color}
      onLink={async (url) => onLink(url)}
      isOnline={isOnline}
      findMediaUrl={(url, tag, online = false) => getWebViewUrl(url, tag, mayDownload && online)}
      dom={{ ...embeddedWebViewProps, matchContents: true }}
    />
  );
}
