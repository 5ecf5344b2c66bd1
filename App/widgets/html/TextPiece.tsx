import { useWindowDimensions } from 'react-native';
import { isIos } from '../../platform/device';
import HtmlText from './HtmlText';
import { canBeNative, NativeText } from './NativeText';
import type { HtmlNode } from './parseHtml';
import { partOfPage } from './partOfPage';
import { useLocalMedia } from './useLocalMedia';

export type TextPieceProps = {
  nodes: HtmlNode[];
  fontSize: number;
  color: string;
  onLink: (address: string) => void;
};

export const TextPiece = (text: TextPieceProps) =>
  text.nodes.every(canBeNative) ? <NativeText {...text} /> : <WebText {...text} />;

function WebText({ nodes, fontSize, color, onLink }: TextPieceProps) {
  const { fontScale } = useWindowDimensions();
  return (
    <HtmlText
      nodes={useLocalMedia(nodes)}
      // Android's web view grows with the system's size of text by itself.
      fontSize={isIos ? fontSize * fontScale : fontSize}
      color={color}
      onLink={async (address) => onLink(address)}
      dom={{ ...partOfPage, matchContents: true }}
    />
  );
}
