import type { FilmProps } from './Film';

/** Plays at once, with the browser's own controls. */
export function Film({ address, onFail }: FilmProps) {
  return (
    // biome-ignore lint/a11y/useMediaCaption: the people who made it gave none.
    <video
      src={address}
      onError={onFail}
      autoPlay
      controls
      playsInline
      style={{ flex: 1, minHeight: 0, width: '100%', objectFit: 'contain' }}
    />
  );
}
