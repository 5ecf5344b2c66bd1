import { useMemo } from 'react';
import { CLOSED_MESSAGE, createPreviewHtml } from './previewPage';
import { SandboxedFrame } from './SandboxedFrame';

type EncyclopediaPageProps = {
  articleUrl: string;
  /** Called with the URL when the user opens a full article, and on phones with '' when the preview is shown. */
  onOpen: (url: string) => void;
  onClose: () => void;
};

export function EncyclopediaPage({ articleUrl, onOpen, onClose }: EncyclopediaPageProps) {
  const html = useMemo(() => createPreviewHtml(articleUrl), [articleUrl]);
  const handleMessage = (text: string) => (text === CLOSED_MESSAGE ? onClose() : onOpen(text));
  return <SandboxedFrame html={html} title="Encyclopedia" onMessage={handleMessage} />;
}
