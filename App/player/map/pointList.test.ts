import { expect, test } from 'vitest';
import { createPointList } from './pointList';

const point = (
  Id: number,
  MarkerLabel: string | undefined,
  LeSitemapId: number,
  LinkSitemapId = 0,
) => ({
  Id,
  MarkerLabel,
  LeSitemapId,
  LinkSitemapId,
});

test('the list of points is sorted by label, and linked maps come after the points', () => {
  const points = [
    point(1, '10', 1),
    point(2, '2', 1),
    point(3, '1', 1),
    point(4, 'B', 1, 2),
    point(5, undefined, 2),
    point(6, 'C', 2, 1),
  ];
  expect(createPointList(points, { 1: [7], 3: [8, 9] })).toEqual([
    { id: 3, text: 'Point 1: 2 questions' },
    { id: 2, text: 'Point 2: 0 questions' },
    { id: 1, text: 'Point 10: 1 question' },
    { id: 4, text: 'Map B:', content: [{ id: 5, text: 'Point: 0 questions' }] },
  ]);
});
