import HtmlText from './HtmlText';
import { canBeNative, NativeText } from './NativeText';
import type { HtmlNode } from './parseHtml';

export type TextPieceProps = {
  nodes: HtmlNode[];
  fontSize: number;
  color: string;
  onLink: (address: string) => void;
};

export const TextPiece = ({ onLink, ...text }: TextPieceProps) =>
  text.nodes.every(canBeNative) ? (
    <NativeText {...text} onLink={onLink} />
  ) : (
    <HtmlText
      {...text}
      onLink={async (address) => onLink(address)}
      dom={{ matchContents: true, scrollEnabled: false }}
    />
  );
