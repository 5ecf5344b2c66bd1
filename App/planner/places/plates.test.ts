import { expect, test } from 'vitest';
import { layOutPlates } from './plates';

const at = (x: number, y: number) => ({ x, y });
const laidOut = (spots: { x: number; y: number }[], widest = 300) =>
  layOutPlates(spots, widest).map(({ left, top, width, height, marks }) => ({
    box: [left, top, width, height],
    marks: marks.map(({ spot, ...place }) => [spots.indexOf(spot), place.left, place.top]),
  }));

test('markers that would overlap share a plate, in their order', () => {
  expect(laidOut([at(100, 200), at(300, 200), at(110, 210)])).toEqual([
    { box: [278, 148, 44, 44], marks: [[1, 278, 148]] },
    {
      box: [61, 153, 88, 44],
      marks: [
        [0, 61, 153],
        [2, 105, 153],
      ],
    },
  ]);
  // The third marker touches only the wider plate that the first two share. The fourth is too far below.
  expect(laidOut([at(100, 200), at(120, 200), at(170, 200), at(140, 255)])).toHaveLength(2);
  expect(laidOut([at(100, 200), at(100, 251)])).toHaveLength(1);
  expect(laidOut([at(100, 200), at(100, 252)])).toHaveLength(2);
});

test('a plate that would be wider than the map gets several rows', () => {
  const five = Array.from({ length: 5 }, () => at(0, 0));
  const [plate] = laidOut(five, 110);
  expect(plate?.box).toEqual([-44, -140, 88, 132]);
  expect(plate?.marks.at(3)).toEqual([3, 0, -96]);
});
