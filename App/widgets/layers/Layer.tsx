import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { closeLayer, type LayerSettings, openLayer, updateLayer } from './layers';

type LayerProps = Omit<LayerSettings, 'content'> & {
  isOpen: boolean;
  children: LayerSettings['content'];
};

/** Renders its children above the whole app, like a portal. */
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

  // Updates the layer after every render (there is no dependency list), because its content may have changed.
  useLayoutEffect(() => {
    if (id.current !== undefined) updateLayer(id.current, { ...settings, content: children });
  });

  return null;
}
