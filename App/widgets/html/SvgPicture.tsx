'use dom';
import type { DOMProps } from 'expo/dom';
import type { CSSProperties } from 'react';

type SvgPictureProps = {
  svgUrl: string;
  text: string;
  height?: number;
  zoom?: number;
  onPress?: () => Promise<void>;
  dom?: DOMProps;
};

const BUTTON_STYLE: CSSProperties = {
  display: 'block',
  minWidth: 44,
  minHeight: 44,
  margin: '0 auto',
  padding: 0,
  border: 0,
  background: 'none',
  cursor: 'pointer',
};

/**
 * Shows an equation at its original size; a long one scrolls sideways. Uses an `img`, in which the scripts of an SVG
 * don't run.
 */
export default function SvgPicture({ svgUrl, text, height, zoom, onPress }: SvgPictureProps) {
  const image = (
    <img
      src={svgUrl}
      alt={text}
      style={{ display: 'block', maxWidth: 'none', margin: '0 auto', zoom, height }}
    />
  );
  return (
    <div style={{ overflowX: 'auto' }}>
      {onPress ? (
        <button
          type="button"
          aria-label={`Equation: ${text}`}
          onClick={() => void onPress()}
          style={BUTTON_STYLE}
        >
          {image}
        </button>
      ) : (
        image
      )}
    </div>
  );
}
