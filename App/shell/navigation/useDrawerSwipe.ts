import { useMemo } from 'react';
import { type Animated, PanResponder, type PanResponderGestureState } from 'react-native';

/** Where a swipe that opens must begin, and how far or how fast one must go to count. */
const EDGE = 32;
const FAR = 60;
const FAST = 0.5;

type Props = {
  open: boolean;
  /** No swipe opens it. */
  locked: boolean;
  width: number;
  /** Follows the finger: 0 is closed, 1 is open. */
  place: Animated.Value;
  onStart: () => void;
  onEnd: (open: boolean) => void;
};

const isSideways = ({ dx, dy }: PanResponderGestureState) =>
  Math.abs(dx) > 10 && Math.abs(dx) > 2 * Math.abs(dy);

/** In from the edge, and out again. */
export const useDrawerSwipe = ({ open, locked, width, place, onStart, onEnd }: Props) =>
  useMemo(() => {
    const end = (_event: unknown, { dx, vx }: PanResponderGestureState) =>
      onEnd(Math.abs(dx) > FAR || Math.abs(vx) > FAST ? dx > 0 : open);
    return PanResponder.create({
      onMoveShouldSetPanResponderCapture: (_event, gesture) =>
        isSideways(gesture) && (open || (!locked && gesture.x0 < EDGE && gesture.dx > 0)),
      onPanResponderGrant: onStart,
      onPanResponderMove: (_event, { dx }) =>
        place.setValue(Math.min(1, Math.max(0, Number(open) + dx / width))),
      onPanResponderRelease: end,
      onPanResponderTerminate: end,
    }).panHandlers;
  }, [open, locked, width, place, onStart, onEnd]);
