'use dom';
import type { DOMProps } from 'expo/dom';
import { useEffect, useEffectEvent } from 'react';

type PngDrawerProps = {
  picture: string;
  /** An empty text when the picture cannot be drawn. */
  onDrawn: (png: string) => Promise<void>;
  dom?: DOMProps;
};

/** Equations are as small as the text around them; a picture of their own is looked at from afar. */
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

/** Only a browser's page can turn a drawing into a picture; on phones this is one, too small to be seen. */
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
