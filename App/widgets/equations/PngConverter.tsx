'use dom';
import type { DOMProps } from 'expo/dom';
import { useEffect, useEffectEvent } from 'react';

type PngConverterProps = {
  svgUrl: string;
  /** Called with the PNG as a data URL, or with '' if the picture cannot be converted. */
  onConverted: (png: string) => Promise<void>;
  dom?: DOMProps;
};

/** The picture is enlarged by this factor: equations have the size of normal text, which is too small for a picture. */
const SCALE = 4;
const MARGIN_PX = 24;

async function toPng(svgUrl: string) {
  const image = new Image();
  image.src = svgUrl;
  await image.decode();
  const canvas = document.createElement('canvas');
  canvas.width = image.width * SCALE + 2 * MARGIN_PX;
  canvas.height = image.height * SCALE + 2 * MARGIN_PX;
  const context = canvas.getContext('2d');
  if (!context) return '';
  context.fillStyle = '#FFF';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, MARGIN_PX, MARGIN_PX, image.width * SCALE, image.height * SCALE);
  return canvas.toDataURL('image/png');
}

/** Converts an SVG to a PNG. This needs a browser's canvas, so on phones, the component runs in a tiny web view. */
export default function PngConverter({ svgUrl, onConverted }: PngConverterProps) {
  const reportPng = useEffectEvent(onConverted);
  useEffect(() => {
    toPng(svgUrl)
      .catch(() => '')
      .then((png) => reportPng(png))
      .catch(() => {});
  }, [svgUrl]);
  return null;
}
