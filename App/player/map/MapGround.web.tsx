import { useEffect, useRef } from 'react';
import { bundledFile } from '../../platform/files/bundledFile';
import { whenIdle } from '../../platform/whenIdle';
import { Look } from '../../shell/theme';
import type { MapGroundProps } from './MapGround';

/** The image is drawn with one pixel for 64 pixels of the screen. Scaling it up again in steps blurs it. */
const SPOT = 64;
const LATEST_MS = 1000;

async function draw(canvas: HTMLCanvasElement, { source, size }: MapGroundProps) {
  const picture = new Image();
  picture.src =
    typeof source === 'object' && 'uri' in source && source.uri
      ? source.uri
      : await bundledFile(source);
  await picture.decode();
  await whenIdle(LATEST_MS);
  const pen = canvas.getContext('2d');
  if (!pen) return;
  const shape = size.height / size.width;
  const least = Math.ceil(canvas.clientWidth / SPOT);
  canvas.width = 4 * least;
  canvas.height = Math.ceil(canvas.width * shape);
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, least, least * shape);
  for (const width of [least, 2 * least]) {
    const height = width * shape;
    pen.drawImage(canvas, 0, 0, width, height, 0, 0, 2 * width, 2 * height);
  }
  canvas.animate({ opacity: [0, 0.45] }, Look.motion.fade);
}

/** Draws the blurred image once. With a CSS filter, the browser would blur it again whenever the map moves. */
export function MapGround({ source, size }: MapGroundProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    // Errors are ignored: the background is only decoration.
    if (canvas.current) draw(canvas.current, { source, size }).catch(() => {});
  }, [source, size]);
  return (
    <canvas
      ref={canvas}
      aria-hidden
      style={{
        position: 'absolute',
        width: '100%',
        height: '100%',
        objectFit: 'cover',
        opacity: 0.45,
      }}
    />
  );
}
