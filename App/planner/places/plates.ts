type Spot = { x: number; y: number };

/** Width and height of a marker: large enough to be pressed with a finger. */
const MARKER_SIZE = 44;
/** Distance between a plate (the white background of one or more markers) and the location that it points to. */
const TIP_HEIGHT = 8;

const average = (spots: readonly Spot[], axis: 'x' | 'y') =>
  spots.reduce((sum, spot) => sum + spot[axis], 0) / spots.length;

function createPlate<Item extends Spot>(spots: readonly Item[], maxWidth: number) {
  const rows = Math.ceil(spots.length / Math.max(1, Math.floor(maxWidth / MARKER_SIZE)));
  const columns = Math.ceil(spots.length / rows);
  const [width, height] = [columns * MARKER_SIZE, rows * MARKER_SIZE];
  const left = Math.round(average(spots, 'x') - width / 2);
  const top = Math.round(average(spots, 'y') - TIP_HEIGHT - height);
  const markers = spots.map((spot, index) => ({
    spot,
    left: left + (index % columns) * MARKER_SIZE,
    top: top + Math.floor(index / columns) * MARKER_SIZE,
  }));
  return { left, top, width, height, markers };
}

type Plate = ReturnType<typeof createPlate>;

const overlap = (one: Plate, other: Plate) =>
  one !== other &&
  one.left < other.left + other.width &&
  other.left < one.left + one.width &&
  one.top < other.top + other.height + TIP_HEIGHT &&
  other.top < one.top + one.height + TIP_HEIGHT;

/** Places each marker on a white plate above its location. Markers whose plates would overlap share one plate. */
export function layOutPlates<Item extends Spot>(spots: readonly Item[], maxWidth: number) {
  let plates = spots.map((spot) => createPlate([spot], maxWidth));
  for (;;) {
    const one = plates.find((plate) => plates.some((other) => overlap(plate, other)));
    if (!one) return plates;
    const separatePlates = plates.filter((other) => other !== one && !overlap(one, other));
    const separateSpots = new Set(
      separatePlates.flatMap(({ markers }) => markers.map(({ spot }) => spot)),
    );
    plates = [
      ...separatePlates,
      createPlate(
        spots.filter((spot) => !separateSpots.has(spot)),
        maxWidth,
      ),
    ];
  }
}
