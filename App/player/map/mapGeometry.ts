export type Size = { width: number; height: number };
/**
 * The space for a picture. `minWidth` is the minimum width of the picture, even if the picture then becomes taller than
 * the area.
 */
export type Area = Size & { minWidth?: number };
/** `x` and `y` are the distance that the picture was moved, in pixels at scale 1. */
export type Zoom = { scale: number; x: number; y: number };

export const NO_ZOOM: Zoom = { scale: 1, x: 0, y: 0 };
const MAX_SCALE = 5;

const getFitScale = ({ width, height, minWidth = 0 }: Area, picture: Size) =>
  Math.max(
    Math.min(width / picture.width, height / picture.height),
    Math.min(width, minWidth) / picture.width,
  );

/**
 * Returns the size and position of the picture. If the picture is narrower or lower than the area, it is centred in
 * that direction, and `x` or `y` is ignored.
 */
export function getPictureFrame(area: Area, picture: Size, { scale, x, y }: Zoom) {
  const fit = getFitScale(area, picture) * scale;
  const width = picture.width * fit;
  const height = picture.height * fit;
  return {
    width,
    height,
    left: (area.width - width) / 2 + (width < area.width ? 0 : x * scale),
    top: (area.height - height) / 2 + (height < area.height ? 0 : y * scale),
  };
}

/** Limits the movement, so that no space shows beyond the edges of the picture. */
function limitMovement(area: Area, picture: Size, { scale, x, y }: Zoom): Zoom {
  const { width, height } = getPictureFrame(area, picture, { ...NO_ZOOM, scale });
  const clamp = (value: number, overflow: number) => {
    const limit = Math.max(0, overflow) / 2 / scale;
    return Math.min(limit, Math.max(-limit, value));
  };
  return { scale, x: clamp(x, width - area.width), y: clamp(y, height - area.height) };
}

/** Zooms by `factor`, while the spot `at` stays in place, and moves the picture by `dx` and `dy` pixels. */
export type Movement = {
  factor?: number;
  at?: { x: number; y: number };
  dx?: number;
  dy?: number;
};

export function moveZoom(area: Area, picture: Size, zoom: Zoom, movement: Movement): Zoom {
  const { factor = 1, at = { x: area.width / 2, y: area.height / 2 }, dx = 0, dy = 0 } = movement;
  const scale = Math.min(MAX_SCALE, Math.max(1, zoom.scale * factor));
  const shift = 1 / scale - 1 / zoom.scale;
  return limitMovement(area, picture, {
    scale,
    x: zoom.x + (at.x - area.width / 2) * shift + dx / scale,
    y: zoom.y + (at.y - area.height / 2) * shift + dy / scale,
  });
}

/**
 * Returns the zoom with which the picture is shown first. `initialY` is the vertical position in the picture, from 0
 * (top edge) to 1 (bottom edge), that is placed as close to the middle of the area as possible.
 */
export function getInitialZoom(area: Area, picture: Size, initialY = 0.5): Zoom {
  const frame = getPictureFrame(area, picture, NO_ZOOM);
  return moveZoom(area, picture, NO_ZOOM, {
    dy: area.height / 2 - frame.top - initialY * frame.height,
  });
}
