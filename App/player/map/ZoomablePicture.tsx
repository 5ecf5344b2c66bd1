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
import { ignoreNextClick, touchActionNone } from '../../platform/page/gestures';
import { useWheelZoom } from '../../platform/page/wheel';
import { Colors, Look } from '../../shell/theme';
import { Icon, type IconName } from '../../widgets/Icon';
import { PageSpinner } from '../../widgets/Spinner';
import { useIsShortWindow } from '../../widgets/useIsShortWindow';
import { MapBackground } from './MapBackground';
import {
  getInitialZoom,
  getPictureFrame,
  type Movement,
  moveZoom,
  type Size,
  type Zoom,
} from './mapGeometry';

type ZoomablePictureProps = {
  /**
   * Undefined while the picture loads. Render this component even then: it measures its own size meanwhile, and can
   * later show the picture without a delay.
   */
  picture?: { source: ImageSourcePropType; size: Size };
  blurRadius: number;
  /**
   * The vertical position in the picture that is in the middle of the view at first, from 0 (top edge) to 1 (bottom
   * edge). Only matters if the picture is taller than the view.
   */
  initialY?: number;
  /** Renders the pins on the picture. `toPixels` converts a position, given as fractions of the picture, to pixels. */
  children: (toPixels: (x: number, y: number) => { left: number; top: number }) => ReactNode;
};

/** A finger that moves further than this, in pixels, drags the picture instead of pressing a pin. */
const DRAG_THRESHOLD_PX = 8;
/** Only used in a short window, where a picture that fits completely would be too small for its pins. */
const MIN_PICTURE_WIDTH = 320;

const isSameSize = (one: Size | undefined, other: Size) =>
  one?.width === other.width && one.height === other.height;

type Touches = { x: number; y: number; distance: number; count: number };

/** Returns the centre of all touches, and the distance between the first two. */
function readTouches({ nativeEvent }: GestureResponderEvent): Touches {
  const touches = nativeEvent.touches.length ? nativeEvent.touches : [nativeEvent];
  const [first, second] = touches;
  const average = (axis: 'pageX' | 'pageY') =>
    touches.reduce((sum, touch) => sum + touch[axis], 0) / touches.length;
  const distance =
    first && second ? Math.hypot(first.pageX - second.pageX, first.pageY - second.pageY) : 0;
  return { x: average('pageX'), y: average('pageY'), distance, count: touches.length };
}

function createDragHandlers(move: (by: Movement) => void) {
  let previous: Touches | undefined;
  let viewCorner = { x: 0, y: 0 };
  const end = () => {
    previous = undefined;
    ignoreNextClick();
  };
  return PanResponder.create({
    onMoveShouldSetPanResponderCapture: (_, { dx, dy, numberActiveTouches }) =>
      numberActiveTouches > 1 || Math.hypot(dx, dy) > DRAG_THRESHOLD_PX,
    onPanResponderGrant: (event) => {
      previous = readTouches(event);
      const area = event.currentTarget;
      if (typeof area !== 'number') {
        area.measureInWindow((x, y) => {
          viewCorner = { x, y };
        });
      }
    },
    onPanResponderMove: (event) => {
      const current = readTouches(event);
      if (previous?.count === current.count) {
        move({
          factor: current.distance && previous.distance ? current.distance / previous.distance : 1,
          at: { x: current.x - viewCorner.x, y: current.y - viewCorner.y },
          dx: current.x - previous.x,
          dy: current.y - previous.y,
        });
      }
      previous = current;
    },
    onPanResponderRelease: end,
    onPanResponderTerminate: end,
  });
}

/** Shows the whole picture. Two fingers or the mouse wheel zoom it, one finger moves it. */
export function ZoomablePicture({ picture, blurRadius, initialY, children }: ZoomablePictureProps) {
  const viewRef = useRef<ComponentRef<typeof View>>(null);
  const [viewSize, setViewSize] = useState<Size>();
  const isShortWindow = useIsShortWindow();
  const area = viewSize && { ...viewSize, minWidth: isShortWindow ? MIN_PICTURE_WIDTH : 0 };
  // Measure the view before the first paint. `onLayout` is called one frame later, and the map would appear without its
  // pins.
  useLayoutEffect(() => {
    const { offsetWidth: width = 0, offsetHeight: height = 0 } = viewRef.current ?? {};
    if (width && height) setViewSize({ width, height });
  }, []);

  // Undefined until the user moves the picture. Until then, the picture is at its start position.
  const [userZoom, move] = useReducer(applyMovement, undefined);
  function applyMovement(zoom: Zoom | undefined, movement: Movement = {}) {
    if (!area || !picture) return undefined;
    return moveZoom(
      area,
      picture.size,
      zoom ?? getInitialZoom(area, picture.size, initialY),
      movement,
    );
  }
  const zoom = applyMovement(userZoom);
  const frame = area && picture && zoom && getPictureFrame(area, picture.size, zoom);
  const isTallerThanView = !!frame && zoom.scale === 1 && frame.height > area.height;
  const [{ panHandlers }] = useState(() => createDragHandlers(move));
  useWheelZoom(
    viewRef,
    ({ dy, ...by }) => move(isTallerThanView && dy !== undefined ? { dy } : by),
    move,
  );

  return (
    <View
      ref={viewRef}
      style={[styles.area, touchActionNone]}
      onLayout={({ nativeEvent: { layout } }) =>
        setViewSize((known) => (isSameSize(known, layout) ? known : layout))
      }
      {...panHandlers}
    >
      {picture ? <MapBackground {...picture} /> : <PageSpinner />}
      {frame && (
        <Image
          source={picture.source}
          blurRadius={blurRadius}
          resizeMode="contain"
          style={[styles.picture, frame]}
          aria-hidden
        />
      )}
      {frame &&
        children((x, y) => ({
          left: frame.left + x * frame.width,
          top: frame.top + y * frame.height,
        }))}
      {isTallerThanView && frame.top < -1 && <MoreArrow icon="chevron-up" style={styles.above} />}
      {isTallerThanView && frame.top + frame.height > area.height + 1 && (
        <MoreArrow icon="chevron-down" style={styles.below} />
      )}
    </View>
  );
}

/** An arrow at the top or bottom edge. It shows that the picture continues there. */
const MoreArrow = ({ icon, style }: { icon: IconName; style: ViewStyle }) => (
  <View style={[styles.more, style]}>
    <Icon name={icon} size={20} />
  </View>
);

const styles = StyleSheet.create({
  area: { flex: 1, overflow: 'hidden', backgroundColor: Look.insetBackground },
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
