import { type ComponentRef, type ReactNode, useEffect, useReducer, useRef, useState } from 'react';
import {
  type GestureResponderEvent,
  Image,
  type ImageSourcePropType,
  PanResponder,
  StyleSheet,
  View,
} from 'react-native';
import { allWays, ignoreNextClick } from '../../platform/page/gestures';
import { useWheelZoom } from '../../platform/page/wheel';
import { type Movement, moved, NO_ZOOM, place, type Size, startAt, type Zoom } from './mapGeometry';

type ZoomablePictureProps = {
  source: ImageSourcePropType;
  size: Size;
  blurRadius: number;
  /** What is seen first, as a fraction of the height; nothing as long as nobody knows. */
  start?: number;
  /** Drawn over the picture: `at` answers where a point of it lies, given as fractions. */
  children: (at: (x: number, y: number) => { left: number; top: number }) => ReactNode;
};

/** How far a finger may go before it is no press any more. */
const SLOP = 8;

type Fingers = { x: number; y: number; spread: number; count: number };

/** The middle of all fingers, and how far the first two are apart. */
function fingersOf({ nativeEvent }: GestureResponderEvent): Fingers {
  const touches = nativeEvent.touches.length ? nativeEvent.touches : [nativeEvent];
  const [first, second] = touches;
  const middle = (of: 'pageX' | 'pageY') =>
    touches.reduce((sum, touch) => sum + touch[of], 0) / touches.length;
  const spread =
    first && second ? Math.hypot(first.pageX - second.pageX, first.pageY - second.pageY) : 0;
  return { x: middle('pageX'), y: middle('pageY'), spread, count: touches.length };
}

type State = { area?: Size; size: Size; zoom: Zoom; start?: number; isTouched: boolean };
type Change = { area: Size } | { start: number } | { by: Movement };

function change(state: State, action: Change): State {
  if ('by' in action) {
    const { area, size, zoom } = state;
    return area ? { ...state, isTouched: true, zoom: moved(area, size, zoom, action.by) } : state;
  }
  const next = { ...state, ...action };
  const { area, size, start, isTouched } = next;
  return area && start !== undefined && !isTouched
    ? { ...next, zoom: startAt(area, size, start) }
    : next;
}

function fingersMove(move: (by: Movement) => void) {
  let before: Fingers | undefined;
  let corner = { x: 0, y: 0 };
  const end = () => {
    before = undefined;
    ignoreNextClick();
  };
  return PanResponder.create({
    onMoveShouldSetPanResponderCapture: (_, { dx, dy, numberActiveTouches }) =>
      numberActiveTouches > 1 || Math.hypot(dx, dy) > SLOP,
    onPanResponderGrant: (event) => {
      before = fingersOf(event);
      const area = event.currentTarget;
      if (typeof area !== 'number') {
        area.measureInWindow((x, y) => {
          corner = { x, y };
        });
      }
    },
    onPanResponderMove: (event) => {
      const now = fingersOf(event);
      if (before?.count === now.count) {
        move({
          factor: now.spread && before.spread ? now.spread / before.spread : 1,
          at: { x: now.x - corner.x, y: now.y - corner.y },
          dx: now.x - before.x,
          dy: now.y - before.y,
        });
      }
      before = now;
    },
    onPanResponderRelease: end,
    onPanResponderTerminate: end,
  });
}

/** Fills its room from side to side; two fingers or the wheel zoom it, one moves it. */
export function ZoomablePicture({
  source,
  size,
  blurRadius,
  start,
  children,
}: ZoomablePictureProps) {
  const view = useRef<ComponentRef<typeof View>>(null);
  const [{ area, zoom }, send] = useReducer(change, {
    size,
    zoom: NO_ZOOM,
    isTouched: false,
  });
  const [{ panHandlers }] = useState(() => fingersMove((by) => send({ by })));
  const placed = area && place(area, size, zoom);
  const isScrolled = !!placed && zoom.scale === 1 && placed.height > area.height;
  useWheelZoom(
    view,
    ({ dy, ...by }) => send({ by: isScrolled && dy !== undefined ? { dy } : by }),
    (by) => send({ by }),
  );
  useEffect(() => {
    if (start !== undefined) send({ start });
  }, [start]);

  return (
    <View
      ref={view}
      style={[styles.area, allWays]}
      onLayout={({ nativeEvent }) => send({ area: nativeEvent.layout })}
      {...panHandlers}
    >
      {placed && (
        <Image
          source={source}
          blurRadius={blurRadius}
          resizeMode="contain"
          style={[styles.picture, placed]}
          aria-hidden
        />
      )}
      {placed &&
        children((x, y) => ({
          left: placed.left + x * placed.width,
          top: placed.top + y * placed.height,
        }))}
    </View>
  );
}

const styles = StyleSheet.create({
  area: { flex: 1, overflow: 'hidden' },
  picture: { position: 'absolute' },
});
