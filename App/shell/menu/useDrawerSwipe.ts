import { useMemo } from 'react';
import { type Animated, type GestureResponderEvent, PanResponder } from 'react-native';
import { isAndroid } from '../../platform/device';

/**
 * A swipe opens the menu if it starts this close to the left edge. Android needs more, because the outermost points
 * belong to its own "back" gesture.
 */
const EDGE_WIDTH = isAndroid ? 80 : 32;
const MIN_SWIPE_DISTANCE = 60;

type Props = {
  open: boolean;
  /** The menu can't be opened by a swipe. */
  locked: boolean;
  width: number;
  /** Follows the finger, from 0 (closed) to 1 (open). */
  progress: Animated.Value;
  onStart: () => void;
  onEnd: (open: boolean) => void;
};

/** Handlers for the swipes that open the side menu from the edge and close it again. */
export const useDrawerSwipe = ({ open, locked, width, progress, onStart, onEnd }: Props) =>
  useMemo(() => {
    // Distances are measured here, because those of `PanResponder` jump in browsers when two move events arrive
    // together.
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
