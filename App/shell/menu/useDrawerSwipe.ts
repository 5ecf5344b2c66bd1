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
  isOpen: boolean;
  /** True if a swipe must not open the menu. */
  isLocked: boolean;
  width: number;
  /** Follows the finger, from 0 (closed) to 1 (open). */
  progress: Animated.Value;
  onStart: () => void;
  onEnd: (shouldOpen: boolean) => void;
};

/** Returns the touch handlers for the swipes that open and close the side menu. */
export const useDrawerSwipe = ({ isOpen, isLocked, width, progress, onStart, onEnd }: Props) =>
  useMemo(() => {
    // Distances are calculated from this point, because those of `PanResponder` jump in browsers when two move events
    // arrive together.
    let startPoint = { pageX: 0, pageY: 0 };
    const dragDistance = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => ({
      x: pageX - startPoint.pageX,
      y: pageY - startPoint.pageY,
    });
    const endSwipe = (event: GestureResponderEvent) => {
      const { x } = dragDistance(event);
      onEnd(Math.abs(x) > MIN_SWIPE_DISTANCE ? x > 0 : isOpen);
    };
    return PanResponder.create({
      onStartShouldSetPanResponderCapture({ nativeEvent }) {
        startPoint = nativeEvent;
        return false;
      },
      onMoveShouldSetPanResponderCapture(event) {
        const { x, y } = dragDistance(event);
        const isSideways = Math.abs(x) > 10 && Math.abs(x) > 2 * Math.abs(y);
        return isSideways && (isOpen || (!isLocked && x > 0 && startPoint.pageX < EDGE_WIDTH));
      },
      onPanResponderGrant: onStart,
      onPanResponderMove: (event) =>
        progress.setValue(Math.min(1, Math.max(0, Number(isOpen) + dragDistance(event).x / width))),
      onPanResponderRelease: endSwipe,
      onPanResponderTerminate: endSwipe,
    }).panHandlers;
  }, [isOpen, isLocked, width, progress, onStart, onEnd]);
