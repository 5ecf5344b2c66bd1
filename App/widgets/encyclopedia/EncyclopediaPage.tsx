import { useMemo } from 'react';
import { Frame } from './Frame';
import { CLOSED_MESSAGE, previewPage } from './previewPage';

type EncyclopediaPageProps = {
  article: string;
  /** Called with the URL when the user opens the full article. */
  onOpen: (url: string) => void;
  onClose: () => void;
};

export function EncyclopediaPage({ article, onOpen, onClose }: EncyclopediaPageProps) {
  const html = useMemo(() => previewPage(article), [article]);
  const handleMessage = (text: string) => (text === CLOSED_MESSAGE ? onClose() : onOpen(text));
  return <Frame html={html} title="Encyclopedia" onMessage={handleMessage} />;
}
