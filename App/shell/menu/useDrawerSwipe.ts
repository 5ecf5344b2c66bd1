import { useMemo } from 'react';
import { type Animated, type GestureResponderEvent, PanResponder } from 'react-native';
import { isAndroid } from '../../platform/device';

/**
 * A swipe opens the menu if it starts this close to the left edge of the screen. The area is wider on Android, because
 * Android's own "back" gesture uses the outermost part of it.
 */
const EDGE_WIDTH = isAndroid ? 80 : 32;
const MIN_SWIPE_DISTANCE = 60;

type Props = {
  open: boolean;
  /** True if a swipe must not open the menu. */
  locked: boolean;
  width: number;
  /** Follows the finger, from 0 (closed) to 1 (open). */
  progress: Animated.Value;
  onStart: () => void;
  onEnd: (open: boolean) => void;
};

/** Returns the touch handlers for the swipes that open and close the side menu. */
export const useDrawerSwipe = ({ open, locked, width, progress, onStart, onEnd }: Props) =>
  useMemo(() => {
    // Distances are calculated from this point, because those of `PanResponder` jump in browsers when two move events
    // arrive together.
    let start = { pageX: 0, pageY: 0 };
    const dragDistance = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => ({
      x: pageX - start.pageX,
      y: pageY - start.pageY,
    });
    const end = (event: GestureResponderEvent) => {
      const { x } = dragDistance(event);
      onEnd(Math.abs(x) > MIN_SWIPE_DISTANCE ? x > 0 : open);
    };
    return PanResponder.create({
      onStartShouldSetPanResponderCapture({ nativeEvent }) {
        start = nativeEvent;
        return false;
      },
      onMoveShouldSetPanResponderCapture(event) {
        const { x, y } = dragDistance(event);
        const isSideways = Math.abs(x) > 10 && Math.abs(x) > 2 * Math.abs(y);
        return isSideways && (open || (!locked && x > 0 && start.pageX < EDGE_WIDTH));
      },
      onPanResponderGrant: onStart,
      onPanResponderMove: (event) =>
        progress.setValue(Math.min(1, Math.max(0, Number(open) + dragDistance(event).x / width))),
      onPanResponderRelease: end,
      onPanResponderTerminate: end,
    }).panHandlers;
  }, [open, locked, width, progress, onStart, onEnd]);
