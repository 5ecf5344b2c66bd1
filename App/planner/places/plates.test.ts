import { expect, test } from 'vitest';
import { layOutPlates } from './plates';

const spotAt = (x: number, y: number) => ({ x, y });
const layOut = (spots: { x: number; y: number }[], maxWidth = 300) =>
  layOutPlates(spots, maxWidth).map(({ left, top, width, height, markers }) => ({
    box: [left, top, width, height],
    markers: markers.map(({ spot, ...place }) => [spots.indexOf(spot), place.left, place.top]),
  }));

test('map markers that would overlap are shown side by side on a shared plate', () => {
  expect(layOut([spotAt(100, 200), spotAt(300, 200), spotAt(110, 210)])).toEqual([
    { box: [278, 148, 44, 44], markers: [[1, 278, 148]] },
    {
      box: [61, 153, 88, 44],
      markers: [
        [0, 61, 153],
        [2, 105, 153],
      ],
    },
  ]);
  // The third marker touches only the wider plate that the first two share. The fourth is too far below.
  expect(
    layOut([spotAt(100, 200), spotAt(120, 200), spotAt(170, 200), spotAt(140, 255)]),
  ).toHaveLength(2);
  expect(layOut([spotAt(100, 200), spotAt(100, 251)])).toHaveLength(1);
  expect(layOut([spotAt(100, 200), spotAt(100, 252)])).toHaveLength(2);
});

test('if the map markers on a plate do not fit into one row, the plate gets several rows', () => {
  const five = Array.from({ length: 5 }, () => spotAt(0, 0));
  const [plate] = layOut(five, 110);
  expect(plate?.box).toEqual([-44, -140, 88, 132]);
  expect(plate?.markers.at(3)).toEqual([3, 0, -96]);
});
