import { useLayoutEffect, useRef } from 'react';
import type { FilmProps } from './Film';

/** Plays at once, with the browser's own controls. */
export function Film({ address, onFail }: FilmProps) {
  const film = useRef<HTMLVideoElement>(null);
  // Safari lets a press start it, but nothing that starts by itself.
  useLayoutEffect(() => void film.current?.play().catch(() => {}), []);
  return (
    // biome-ignore lint/a11y/useMediaCaption: the people who made it gave none.
    <video
      ref={film}
      src={address}
      onError={onFail}
      controls
      playsInline
      style={{ flex: 1, minHeight: 0, width: '100%', objectFit: 'contain' }}
    />
  );
}
