import type { RefObject } from 'react';

type Turn = (turn: {
  factor: number;
  at: { x: number; y: number };
  /** So far a page would scroll; nothing for a pinch. */
  dy?: number;
}) => void;
type Move = (by: { dx: number; dy: number }) => void;

/** Phones have no wheel; their fingers zoom. */
export function useWheelZoom(_view: RefObject<unknown>, _onTurn: Turn, _onMove: Move) {}
