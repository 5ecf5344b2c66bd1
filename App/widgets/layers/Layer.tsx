import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { closeLayer, type LayerSettings, openLayer, updateLayer } from './layers';

type LayerProps = Omit<LayerSettings, 'content'> & {
  isOpen: boolean;
  children: LayerSettings['content'];
};

/** Shows its children over the whole app, wherever in a page it stands. */
export function Layer({ isOpen, children, ...settings }: LayerProps) {
  const id = useRef<number>(undefined);
  const open = useEffectEvent(() => openLayer({ ...settings, content: children }));

  useLayoutEffect(() => {
    if (!isOpen) return;
    const opened = open();
    id.current = opened;
    return () => {
      id.current = undefined;
      closeLayer(opened);
    };
  }, [isOpen]);

  // After every drawing, as a child in its usual place would be drawn again too.
  useLayoutEffect(() => {
    if (id.current !== undefined) updateLayer(id.current, { ...settings, content: children });
  });

  return null;
}
