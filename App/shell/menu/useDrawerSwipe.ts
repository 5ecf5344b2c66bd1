import { useMemo } from 'react';
import { type Animated, type GestureResponderEvent, PanResponder } from 'react-native';
import { isAndroid } from '../../platform/device';

/** Where a swipe that opens must begin: the outermost points are Android's own, for "back". */
const EDGE = isAndroid ? 80 : 32;
/** How far one must go to count. */
const FAR = 60;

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

/** In from the edge, and out again. */
export const useDrawerSwipe = ({ open, locked, width, place, onStart, onEnd }: Props) =>
  useMemo(() => {
    // Measured here: in a browser the responder's own distances jump when two moves come at one time.
    let from = { pageX: 0, pageY: 0 };
    const wayOf = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => ({
      x: pageX - from.pageX,
      y: pageY - from.pageY,
    });
    const end = (event: GestureResponderEvent) => {
      const { x } = wayOf(event);
      onEnd(Math.abs(x) > FAR ? x > 0 : open);
    };
    return PanResponder.create({
      onStartShouldSetPanResponderCapture({ nativeEvent }) {
        from = nativeEvent;
        return false;
      },
      onMoveShouldSetPanResponderCapture(event) {
        const { x, y } = wayOf(event);
        const isSideways = Math.abs(x) > 10 && Math.abs(x) > 2 * Math.abs(y);
        return isSideways && (open || (!locked && x > 0 && from.pageX < EDGE));
      },
      onPanResponderGrant: onStart,
      onPanResponderMove: (event) =>
        place.setValue(Math.min(1, Math.max(0, Number(open) + wayOf(event).x / width))),
      onPanResponderRelease: end,
      onPanResponderTerminate: end,
    }).panHandlers;
  }, [open, locked, width, place, onStart, onEnd]);
