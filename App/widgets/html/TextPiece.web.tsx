import { CellMedia } from './CellMedia.web';
import HtmlText from './HtmlText';
import type { TextPieceProps } from './TextPiece';

export const TextPiece = ({ onLink, ...text }: TextPieceProps) => (
  <HtmlText {...text} onLink={async (url) => onLink(url)} Media={CellMedia} />
);
