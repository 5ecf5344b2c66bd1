import type { RefObject } from 'react';

type ZoomListener = (zoom: {
  factor: number;
  at: { x: number; y: number };
  /** Scroll distance in pixels; undefined for a pinch on a touchpad. */
  dy?: number;
}) => void;
type ScrollListener = (distance: { dx: number; dy: number }) => void;

/** Only needed in a browser: phones have no mouse wheel. */
export function useWheelZoom(
  _view: RefObject<unknown>,
  _onZoom: ZoomListener,
  _onScroll: ScrollListener,
) {}
