import type { ReactNode } from 'react';
import { rememberFocus } from '../../platform/page/layers';
import { held } from '../../shell/store/held';

export type LayerSettings = {
  /** Where the content stands; `full` leaves all the room to it. */
  place: 'middle' | 'bottom' | 'full';
  content: ReactNode;
  /** What Escape and the back button do. */
  onClose: () => void;
  /** A press beside the content closes too. */
  closesOutside?: boolean;
};

export type LayerRecord = LayerSettings & {
  id: number;
  /** On its way out: still drawn, no longer there for anybody. */
  isLeaving: boolean;
  giveFocusBack: () => void;
};

/** Everything that lies over the pages, the lowest first. */
export const layers = held<readonly LayerRecord[]>([]);

let lastId = 0;

export function openLayer(settings: LayerSettings): number {
  lastId += 1;
  const layer = { ...settings, id: lastId, isLeaving: false, giveFocusBack: rememberFocus() };
  layers.set([...layers.get(), layer]);
  return lastId;
}

const change = (id: number, changes: Partial<LayerRecord>) =>
  layers.set(layers.get().map((layer) => (layer.id === id ? { ...layer, ...changes } : layer)));

export const updateLayer = (id: number, settings: LayerSettings) => change(id, settings);
export const closeLayer = (id: number) => change(id, { isLeaving: true });
export const removeLayer = (id: number) =>
  layers.set(layers.get().filter((layer) => layer.id !== id));

/** For the back button: closes the uppermost dialog or sheet, and tells whether there was one. */
export function closeTopLayer(): boolean {
  const top = layers.get().findLast((layer) => !layer.isLeaving);
  top?.onClose();
  return top !== undefined;
}
