import {
  type ComponentRef,
  type ReactNode,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from 'react';
import {
  type GestureResponderEvent,
  Image,
  type ImageSourcePropType,
  PanResponder,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { allWays, ignoreNextClick } from '../../platform/page/gestures';
import { useWheelZoom } from '../../platform/page/wheel';
import { Colors, Look } from '../../shell/theme';
import { Icon, type IconName } from '../../widgets/Icon';
import { PageSpinner } from '../../widgets/Spinner';
import { useIsLow } from '../../widgets/useIsLow';
import { MapGround } from './MapGround';
import { type Movement, moved, place, type Size, startAt, type Zoom } from './mapGeometry';

type ZoomablePictureProps = {
  /** Undefined while the picture loads. The space for it is measured meanwhile. */
  picture?: { source: ImageSourcePropType; size: Size };
  blurRadius: number;
  /**
   * If the picture is higher than the window: the part that is visible first, as a fraction of the picture's height.
   */
  start?: number;
  /** Renders the pins on top of the picture. `at` converts a position, given as fractions of the picture, to pixels. */
  children: (at: (x: number, y: number) => { left: number; top: number }) => ReactNode;
};

/** A finger that moves further than this, in pixels, drags the picture instead of pressing a pin. */
const SLOP = 8;
/** In a short window, a picture that fits completely would be too small for its pins. */
const LEAST_WHEN_LOW = 320;

const isSame = (one: Size | undefined, other: Size) =>
  one?.width === other.width && one.height === other.height;

type Fingers = { x: number; y: number; spread: number; count: number };

/** Returns the centre of all touches, and the distance between the first two. */
function fingersOf({ nativeEvent }: GestureResponderEvent): Fingers {
  const touches = nativeEvent.touches.length ? nativeEvent.touches : [nativeEvent];
  const [first, second] = touches;
  const middle = (of: 'pageX' | 'pageY') =>
    touches.reduce((sum, touch) => sum + touch[of], 0) / touches.length;
  const spread =
    first && second ? Math.hypot(first.pageX - second.pageX, first.pageY - second.pageY) : 0;
  return { x: middle('pageX'), y: middle('pageY'), spread, count: touches.length };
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

/** Shows the whole picture. Two fingers or the mouse wheel zoom it, one finger moves it. */
export function ZoomablePicture({ picture, blurRadius, start, children }: ZoomablePictureProps) {
  const view = useRef<ComponentRef<typeof View>>(null);
  const [room, setRoom] = useState<Size>();
  const isLow = useIsLow();
  const area = room && { ...room, least: isLow ? LEAST_WHEN_LOW : 0 };
  // Measured before the first paint: `onLayout` comes one frame later, and the map would appear without its pins.
  useLayoutEffect(() => {
    const { offsetWidth: width = 0, offsetHeight: height = 0 } = view.current ?? {};
    if (width && height) setRoom({ width, height });
  }, []);

  // Undefined until the user moves the picture. Until then, it is at its start position.
  const [touched, move] = useReducer(zoomNow, undefined);
  function zoomNow(zoom: Zoom | undefined, by: Movement = {}) {
    if (!area || !picture) return undefined;
    return moved(area, picture.size, zoom ?? startAt(area, picture.size, start), by);
  }
  const zoom = zoomNow(touched);
  const placed = area && picture && zoom && place(area, picture.size, zoom);
  const isScrolled = !!placed && zoom.scale === 1 && placed.height > area.height;
  const [{ panHandlers }] = useState(() => fingersMove(move));
  useWheelZoom(view, ({ dy, ...by }) => move(isScrolled && dy !== undefined ? { dy } : by), move);

  return (
    <View
      ref={view}
      style={[styles.area, allWays]}
      onLayout={({ nativeEvent: { layout } }) =>
        setRoom((known) => (isSame(known, layout) ? known : layout))
      }
      {...panHandlers}
    >
      {picture ? <MapGround {...picture} /> : <PageSpinner />}
      {placed && (
        <Image
          source={picture.source}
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
      {isScrolled && placed.top < -1 && <More icon="chevron-up" style={styles.above} />}
      {isScrolled && placed.top + placed.height > area.height + 1 && (
        <More icon="chevron-down" style={styles.below} />
      )}
    </View>
  );
}

/** An arrow at an edge beyond which the picture continues. */
const More = ({ icon, style }: { icon: IconName; style: ViewStyle }) => (
  <View style={[styles.more, style]}>
    <Icon name={icon} size={20} />
  </View>
);

const styles = StyleSheet.create({
  area: { flex: 1, overflow: 'hidden', backgroundColor: Look.well },
  picture: { position: 'absolute' },
  more: {
    position: 'absolute',
    left: '50%',
    width: 64,
    height: 26,
    marginLeft: -32,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.white,
    pointerEvents: 'none',
  },
  above: { top: 0, borderBottomLeftRadius: 13, borderBottomRightRadius: 13 },
  below: { bottom: 0, borderTopLeftRadius: 13, borderTopRightRadius: 13 },
});
