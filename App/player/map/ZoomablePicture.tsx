import { type ComponentRef, type ReactNode, useReducer, useRef, useState } from 'react';
import {
  type GestureResponderEvent,
  Image,
  type ImageSourcePropType,
  PanResponder,
  StyleSheet,
  View,
} from 'react-native';
import { allWays, ignoreNextClick } from '../../platform/gestures';
import { useWheelZoom } from '../../platform/wheel';
import { type Movement, moved, NO_ZOOM, place, type Size, type Zoom } from './mapGeometry';

type ZoomablePictureProps = {
  source: ImageSourcePropType;
  size: Size;
  blurRadius: number;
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

type State = { area?: Size; size: Size; zoom: Zoom };
type Change = { area: Size } | { by: Movement };

function change(state: State, action: Change): State {
  if ('area' in action) return { ...state, area: action.area };
  const { area, size, zoom } = state;
  return area ? { ...state, zoom: moved(area, size, zoom, action.by) } : state;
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

/** Fits into its room; two fingers or the wheel zoom it, one moves it. */
export function ZoomablePicture({ source, size, blurRadius, children }: ZoomablePictureProps) {
  const view = useRef<ComponentRef<typeof View>>(null);
  const [{ area, zoom }, send] = useReducer(change, { size, zoom: NO_ZOOM });
  const [{ panHandlers }] = useState(() => fingersMove((by) => send({ by })));
  useWheelZoom(view, (by) => send({ by }));

  const placed = area && place(area, size, zoom);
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
