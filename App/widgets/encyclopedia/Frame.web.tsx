import { useEffect, useEffectEvent, useRef } from 'react';
import type { FrameProps } from './Frame';

/** A page that has no part in the app: it can only send texts. */
export function Frame({ html, title, onMessage }: FrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const hear = useEffectEvent(({ source, data }: MessageEvent) => {
    if (source === frame.current?.contentWindow && typeof data === 'string') onMessage(data);
  });
  useEffect(() => {
    const listener = (event: MessageEvent) => hear(event);
    window.addEventListener('message', listener);
    return () => window.removeEventListener('message', listener);
  }, []);
  return (
    <iframe
      ref={frame}
      srcDoc={html}
      title={title}
      // Without its own origin it reaches neither the app's storage nor its pages. A tab that it opens is an ordinary one.
      sandbox="allow-scripts allow-popups allow-popups-to-escape-sandbox"
      style={{ flex: 1, width: '100%', border: 0 }}
    />
  );
}
