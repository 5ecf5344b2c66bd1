import type { ReactNode } from 'react';
import { rememberFocus } from '../../platform/page/layers';
import { observable } from '../../shell/store/observable';

export type LayerSettings = {
  /** Position of the content; with `full`, it fills the window. */
  placement: 'middle' | 'bottom' | 'full';
  content: ReactNode;
  /** Called when the user presses Escape or the back button. It has to close the layer. */
  onClose: () => void;
  /** Also calls `onClose` when the user presses outside the content. */
  closesOnOutsidePress?: boolean;
};

export type LayerRecord = LayerSettings & {
  id: number;
  /** True while the closing animation is running: the layer is still visible, but no longer counts as open. */
  isClosing: boolean;
  restoreFocus: () => void;
};

/** The dialogs, sheets and full-screen pages above the app's pages, the lowest first. */
export const layers = observable<readonly LayerRecord[]>([]);

let lastId = 0;

export function openLayer(settings: LayerSettings): number {
  lastId += 1;
  const layer = { ...settings, id: lastId, isClosing: false, restoreFocus: rememberFocus() };
  layers.set([...layers.get(), layer]);
  return lastId;
}

const updateRecord = (id: number, changes: Partial<LayerRecord>) =>
  layers.set(layers.get().map((layer) => (layer.id === id ? { ...layer, ...changes } : layer)));

export const updateLayer = (id: number, settings: LayerSettings) => updateRecord(id, settings);
export const closeLayer = (id: number) => updateRecord(id, { isClosing: true });
export const removeLayer = (id: number) =>
  layers.set(layers.get().filter((layer) => layer.id !== id));

/** Calls `onClose` of the top layer. Returns false if no layer is open. */
export function closeTopLayer(): boolean {
  const top = layers.get().findLast((layer) => !layer.isClosing);
  top?.onClose();
  return top !== undefined;
}
