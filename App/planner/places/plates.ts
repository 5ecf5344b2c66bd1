type Spot = { x: number; y: number };

/** Width and height of a marker: large enough to be pressed with a finger. */
const SIDE = 44;
/** Distance between a plate and the location that it points to. */
const TIP = 8;

const middle = (spots: readonly Spot[], axis: 'x' | 'y') =>
  spots.reduce((sum, spot) => sum + spot[axis], 0) / spots.length;

function plateOf<One extends Spot>(spots: readonly One[], widest: number) {
  const lines = Math.ceil(spots.length / Math.max(1, Math.floor(widest / SIDE)));
  const columns = Math.ceil(spots.length / lines);
  const [width, height] = [columns * SIDE, lines * SIDE];
  const left = Math.round(middle(spots, 'x') - width / 2);
  const top = Math.round(middle(spots, 'y') - TIP - height);
  const marks = spots.map((spot, at) => ({
    spot,
    left: left + (at % columns) * SIDE,
    top: top + Math.floor(at / columns) * SIDE,
  }));
  return { left, top, width, height, marks };
}

type Plate = ReturnType<typeof plateOf>;

const meet = (one: Plate, other: Plate) =>
  one !== other &&
  one.left < other.left + other.width &&
  other.left < one.left + one.width &&
  one.top < other.top + other.height + TIP &&
  other.top < one.top + one.height + TIP;

/** Places each marker on a white plate above its location. Markers whose plates would overlap share one. */
export function platesOf<One extends Spot>(spots: readonly One[], widest: number) {
  let plates = spots.map((spot) => plateOf([spot], widest));
  for (;;) {
    const one = plates.find((plate) => plates.some((other) => meet(plate, other)));
    if (!one) return plates;
    const apart = plates.filter((other) => other !== one && !meet(one, other));
    const alone = new Set(apart.flatMap(({ marks }) => marks.map(({ spot }) => spot)));
    plates = [
      ...apart,
      plateOf(
        spots.filter((spot) => !alone.has(spot)),
        widest,
      ),
    ];
  }
}
