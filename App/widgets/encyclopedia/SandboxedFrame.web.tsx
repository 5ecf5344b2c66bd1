import { useEffect, useEffectEvent, useRef } from 'react';
import type { SandboxedFrameProps } from './SandboxedFrame';

/** Shows HTML as a web page without access to the app: the page can only send texts to `onMessage`. */
export function SandboxedFrame({ html, title, onMessage }: SandboxedFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const handleMessage = useEffectEvent(({ source, data }: MessageEvent) => {
    if (source === frame.current?.contentWindow && typeof data === 'string') onMessage(data);
  });
  useEffect(() => {
    const listener = (event: MessageEvent) => handleMessage(event);
    window.addEventListener('message', listener);
    return () => window.removeEventListener('message', listener);
  }, []);
  return (
    <iframe
      ref={frame}
      srcDoc={html}
      title={title}
      // Without `allow-same-origin`, the page can't access the app's storage or DOM. Tabs that the page opens have no
      // such restrictions.
      sandbox="allow-scripts allow-popups allow-popups-to-escape-sandbox"
      style={{ flex: 1, width: '100%', border: 0 }}
    />
  );
}
