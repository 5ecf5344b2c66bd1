import { useLayoutEffect, useRef } from 'react';
import type { NativeVideoPlayerProps } from './NativeVideoPlayer';

export function NativeVideoPlayer({ url, onFail }: NativeVideoPlayerProps) {
  const video = useRef<HTMLVideoElement>(null);
  // Start in a layout effect, which still runs as part of the press that opened the video: Safari only allows playback
  // after a press.
  useLayoutEffect(() => void video.current?.play().catch(() => {}), []);
  return (
    <video
      ref={video}
      src={url}
      onError={onFail}
      controls
      playsInline
      style={{ flex: 1, minHeight: 0, width: '100%', objectFit: 'contain' }}
    />
  );
}
