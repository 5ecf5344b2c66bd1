import { type Dispatch, type ReactNode, type SetStateAction, useState } from 'react';
import { PanResponder, StyleSheet, View, type ViewStyle } from 'react-native';
import { touchActionNone } from '../../platform/page/gestures';
import { onArrowKeys } from '../../platform/page/keys';
import { Colors, Look } from '../../shell/theme';

/** All values are fractions of the picture's width or height. */
export type Crop = { x: number; y: number; width: number; height: number };
export const UNCROPPED: Crop = { x: 0, y: 0, width: 1, height: 1 };

type Size = { width: number; height: number };
type CropFrameProps = { crop: Crop; setCrop: Dispatch<SetStateAction<Crop>>; size: Size };

const MIN_CROP_SIZE = 0.1;
/** Distance that one press of an arrow key moves the frame, as a fraction of the picture's size. */
const KEY_STEP = 0.02;

const CORNERS = [
  { name: 'Top left corner', left: true, top: true },
  { name: 'Top right corner', left: false, top: true },
  { name: 'Bottom left corner', left: true, top: false },
  { name: 'Bottom right corner', left: false, top: false },
];
type Corner = (typeof CORNERS)[number];

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);

function moveCorner({ x, y, width, height }: Crop, { left, top }: Corner, dx: number, dy: number) {
  const [right, bottom] = [x + width, y + height];
  const nextX = left ? clamp(x + dx, 0, right - MIN_CROP_SIZE) : x;
  const nextY = top ? clamp(y + dy, 0, bottom - MIN_CROP_SIZE) : y;
  const nextRight = left ? right : clamp(right + dx, x + MIN_CROP_SIZE, 1);
  const nextBottom = top ? bottom : clamp(bottom + dy, y + MIN_CROP_SIZE, 1);
  return { x: nextX, y: nextY, width: nextRight - nextX, height: nextBottom - nextY };
}

const moveCrop = (crop: Crop, dx: number, dy: number) => ({
  ...crop,
  x: clamp(crop.x + dx, 0, 1 - crop.width),
  y: clamp(crop.y + dy, 0, 1 - crop.height),
});

/** Frame around the part of the picture that is kept. Dragging the frame moves it, dragging a corner resizes it. */
export function CropFrame({ crop, setCrop, size }: CropFrameProps) {
  const cropPosition = {
    left: crop.x * size.width,
    top: crop.y * size.height,
    width: crop.width * size.width,
    height: crop.height * size.height,
  };
  return (
    <View style={StyleSheet.absoluteFill}>
      <View style={styles.picture}>
        <View style={[cropPosition, styles.crop]} />
      </View>
      <Handle
        size={size}
        onMove={(dx, dy) => setCrop((current) => moveCrop(current, dx, dy))}
        name="Part that is kept"
        style={cropPosition}
      />
      {CORNERS.map((corner) => (
        <Handle
          key={corner.name}
          size={size}
          onMove={(dx, dy) => setCrop((current) => moveCorner(current, corner, dx, dy))}
          name={corner.name}
          style={{
            left: (corner.left ? crop.x : crop.x + crop.width) * size.width - Look.minTouchSize / 2,
            top: (corner.top ? crop.y : crop.y + crop.height) * size.height - Look.minTouchSize / 2,
            width: Look.minTouchSize,
            height: Look.minTouchSize,
          }}
        >
          <View style={styles.dot} />
        </Handle>
      ))}
    </View>
  );
}

type HandleProps = {
  name: string;
  size: Size;
  onMove: (dx: number, dy: number) => void;
  style: ViewStyle;
  children?: ReactNode;
};

function Handle({ name, size, onMove, style, children }: HandleProps) {
  // Created only once: a new responder would interrupt the drag. So it always uses the `size` of the first render.
  const [panResponder] = useState(() => {
    let lastOffset = { dx: 0, dy: 0 };
    return PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderGrant: () => {
        lastOffset = { dx: 0, dy: 0 };
      },
      onPanResponderMove: (_, { dx, dy }) => {
        onMove((dx - lastOffset.dx) / size.width, (dy - lastOffset.dy) / size.height);
        lastOffset = { dx, dy };
      },
    });
  });
  return (
    <View
      {...panResponder.panHandlers}
      {...onArrowKeys((x, y) => onMove(x * KEY_STEP, y * KEY_STEP))}
      aria-label={`${name}: arrow keys move it`}
      role="button"
      style={[styles.handle, touchActionNone, style]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  picture: { ...StyleSheet.absoluteFill, overflow: 'hidden' },
  // The shadow darkens the part of the picture that will be cut off.
  crop: {
    position: 'absolute',
    borderWidth: 2,
    borderColor: Colors.white,
    boxShadow: '0 0 0 3000px rgba(16,24,40,0.6)',
  },
  handle: { position: 'absolute', alignItems: 'center', justifyContent: 'center' },
  dot: {
    width: 22,
    height: 22,
    borderRadius: 11,
    borderWidth: 2,
    borderColor: Colors.white,
    backgroundColor: Colors.skyBlue,
  },
});
