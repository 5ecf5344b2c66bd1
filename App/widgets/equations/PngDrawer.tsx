'use dom';
import type { DOMProps } from 'expo/dom';
import { useEffect, useEffectEvent } from 'react';

type PngDrawerProps = {
  picture: string;
  /** Called with the PNG as a data URL, or with '' if the picture cannot be drawn. */
  onDrawn: (png: string) => Promise<void>;
  dom?: DOMProps;
};

/** Enlarges the equation, which has the size of normal text: that is too small for a picture of its own. */
const SCALE = 4;
const MARGIN = 24;

async function pngOf(address: string) {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  const sheet = document.createElement('canvas');
  sheet.width = picture.width * SCALE + 2 * MARGIN;
  sheet.height = picture.height * SCALE + 2 * MARGIN;
  const pen = sheet.getContext('2d');
  if (!pen) return '';
  pen.fillStyle = '#FFF';
  pen.fillRect(0, 0, sheet.width, sheet.height);
  pen.drawImage(picture, MARGIN, MARGIN, picture.width * SCALE, picture.height * SCALE);
  return sheet.toDataURL('image/png');
}

/** Converts an SVG to a PNG, which needs a browser's canvas. On phones, it runs in a tiny web view. */
export default function PngDrawer({ picture, onDrawn }: PngDrawerProps) {
  const drawn = useEffectEvent(onDrawn);
  useEffect(() => {
    pngOf(picture)
      .catch(() => '')
      .then((png) => drawn(png))
      .catch(() => {});
  }, [picture]);
  return null;
}
