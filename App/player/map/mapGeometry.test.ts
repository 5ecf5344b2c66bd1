import { expect, test } from 'vitest';
import { moved, NO_ZOOM, place, startAt } from './mapGeometry';

const area = { width: 300, height: 300 };
const wide = { width: 1000, height: 500 };

test('a picture is centred and fits its area, but is never narrower than the minimum width', () => {
  expect(place(area, wide, NO_ZOOM)).toEqual({ width: 300, height: 150, left: 0, top: 75 });
  const tall = { width: 500, height: 1000 };
  expect(place(area, tall, NO_ZOOM)).toEqual({ width: 150, height: 300, left: 75, top: 0 });
  // In a short window, the picture has its minimum width and is higher than the area. It starts at the given height,
  // but never shows space beyond its edges.
  const low = { width: 700, height: 300, least: 320 };
  expect(place(low, tall, NO_ZOOM)).toEqual({ width: 320, height: 640, left: 190, top: -170 });
  const tops = [0, 0.5, 0.6, 1].map((at) => place(low, tall, startAt(low, tall, at)).top);
  expect(tops).toEqual([0, -170, -234, -340]);
  expect(place({ ...low, width: 300 }, tall, NO_ZOOM)).toMatchObject({ width: 300, left: 0 });
  // At double size the picture is exactly as high as the area, so it can only be moved sideways.
  expect(place(area, wide, { scale: 2, x: 30, y: 40 })).toMatchObject({ left: -90, top: 80 });
  expect(place(area, wide, { scale: 1.5, x: 0, y: 40 }).top).toBeCloseTo(37.5);
});

test('zooming keeps the point under the fingers in place, and the picture cannot be dragged out of its area', () => {
  const under = (zoom: typeof NO_ZOOM, x: number) => {
    const { left, width } = place(area, wide, zoom);
    return (x - left) / width;
  };
  const zoomed = moved(area, wide, NO_ZOOM, { factor: 3, at: { x: 100, y: 150 } });
  expect(under(zoomed, 100)).toBeCloseTo(under(NO_ZOOM, 100));

  const dragged = moved(area, wide, zoomed, { dx: 10_000 });
  expect(place(area, wide, dragged).left).toBeCloseTo(0);
  expect(moved(area, wide, zoomed, { factor: 0.01 })).toEqual(NO_ZOOM);
  expect(moved(area, wide, zoomed, { factor: 100 }).scale).toBe(5);
});
