import { useMemo } from 'react';
import { type Animated, type GestureResponderEvent, PanResponder } from 'react-native';
import { isAndroid } from '../../platform/device';

/**
 * A swipe opens the menu if it starts this close to the left edge. Android needs more, because the outermost points
 * belong to its own "back" gesture.
 */
const EDGE = isAndroid ? 80 : 32;
/** Shorter swipes are ignored. */
const FAR = 60;

type Props = {
  open: boolean;
  /** The menu can't be opened by a swipe. */
  locked: boolean;
  width: number;
  /** Follows the finger, from 0 (closed) to 1 (open). */
  place: Animated.Value;
  onStart: () => void;
  onEnd: (open: boolean) => void;
};

/** Handlers for the swipes that open the side menu from the edge and close it again. */
export const useDrawerSwipe = ({ open, locked, width, place, onStart, onEnd }: Props) =>
  useMemo(() => {
    // Distances are measured here, because those of `PanResponder` jump in browsers when two move events arrive
    // together.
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
