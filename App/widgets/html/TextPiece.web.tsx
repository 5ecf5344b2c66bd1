import HtmlText from './HtmlText';
import { TableCellMedia } from './TableCellMedia.web';
import type { TextPieceProps } from './TextPiece';

export const TextPiece = ({ onLink, ...text }: TextPieceProps) => (
  <HtmlText {...text} onLink={async (url) => onLink(url)} Media={TableCellMedia} />
);
