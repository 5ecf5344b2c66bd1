'use dom';
import type { DOMProps } from 'expo/dom';

type SvgPictureProps = {
  picture: string;
  text: string;
  height?: number;
  zoom?: number;
  dom?: DOMProps;
};

/** A picture cannot run what its file holds, whoever drew it. */
export default function SvgPicture({ picture, text, height, zoom }: SvgPictureProps) {
  return (
    <img
      src={picture}
      alt={text}
      style={{
        display: 'block',
        maxWidth: '100%',
        margin: '0 auto',
        zoom,
        height: height ?? 'auto',
        objectFit: 'contain',
      }}
    />
  );
}
