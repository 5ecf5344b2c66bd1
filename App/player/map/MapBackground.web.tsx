import { useEffect, useRef } from 'react';
import { getBundledFileUrl } from '../../platform/files/bundledFile';
import { whenIdle } from '../../platform/whenIdle';
import { Look } from '../../shell/theme';
import type { MapBackgroundProps } from './MapBackground';

/** The image is first drawn this many times smaller than on the screen. Scaling it up again in steps blurs it. */
const SHRINK_FACTOR = 64;
const MAX_IDLE_WAIT_MS = 1000;

async function draw(canvas: HTMLCanvasElement, { source, size }: MapBackgroundProps) {
  const picture = new Image();
  picture.src =
    typeof source === 'object' && 'uri' in source && source.uri
      ? source.uri
      : await getBundledFileUrl(source);
  await picture.decode();
  await whenIdle(MAX_IDLE_WAIT_MS);
  const context = canvas.getContext('2d');
  if (!context) return;
  const aspectRatio = size.height / size.width;
  const smallWidth = Math.ceil(canvas.clientWidth / SHRINK_FACTOR);
  canvas.width = 4 * smallWidth;
  canvas.height = Math.ceil(canvas.width * aspectRatio);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, smallWidth, smallWidth * aspectRatio);
  for (const width of [smallWidth, 2 * smallWidth]) {
    const height = width * aspectRatio;
    context.drawImage(canvas, 0, 0, width, height, 0, 0, 2 * width, 2 * height);
  }
  canvas.animate({ opacity: [0, 0.45] }, Look.motion.fade);
}

/** Draws the blurred image once. With a CSS filter, the browser would blur it again whenever the map moves. */
export function MapBackground({ source, size }: MapBackgroundProps) {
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
