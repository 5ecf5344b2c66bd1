import { expect, test } from 'vitest';
import { getInitialZoom, getPictureFrame, moveZoom, NO_ZOOM } from './mapGeometry';

const area = { width: 300, height: 300 };
const widePicture = { width: 1000, height: 500 };

test('a map picture is centred and scaled to fit its area, but is never narrower than the minimum width', () => {
  expect(getPictureFrame(area, widePicture, NO_ZOOM)).toEqual({
    width: 300,
    height: 150,
    left: 0,
    top: 75,
  });
  const tallPicture = { width: 500, height: 1000 };
  expect(getPictureFrame(area, tallPicture, NO_ZOOM)).toEqual({
    width: 150,
    height: 300,
    left: 75,
    top: 0,
  });
  // In a short window, the picture has its minimum width, and is higher than the area.
  const shortWindow = { width: 700, height: 300, minWidth: 320 };
  expect(getPictureFrame(shortWindow, tallPicture, NO_ZOOM)).toEqual({
    width: 320,
    height: 640,
    left: 190,
    top: -170,
  });
  // Each number is the vertical position in the picture that is placed in the middle of the area, if possible.
  const tops = [0, 0.5, 0.6, 1].map(
    (at) =>
      getPictureFrame(shortWindow, tallPicture, getInitialZoom(shortWindow, tallPicture, at)).top,
  );
  expect(tops).toEqual([0, -170, -234, -340]);
  expect(getPictureFrame({ ...shortWindow, width: 300 }, tallPicture, NO_ZOOM)).toMatchObject({
    width: 300,
    left: 0,
  });
  // At double size the picture is exactly as high as the area, so it can only be moved sideways.
  expect(getPictureFrame(area, widePicture, { scale: 2, x: 30, y: 40 })).toMatchObject({
    left: -90,
    top: 80,
  });
  expect(getPictureFrame(area, widePicture, { scale: 1.5, x: 0, y: 40 }).top).toBeCloseTo(37.5);
});

test('zooming keeps the spot between the fingers in place, and dragging stops at the edge of the picture', () => {
  const fractionAt = (zoom: typeof NO_ZOOM, x: number) => {
    const { left, width } = getPictureFrame(area, widePicture, zoom);
    return (x - left) / width;
  };
  const zoomed = moveZoom(area, widePicture, NO_ZOOM, { factor: 3, at: { x: 100, y: 150 } });
  expect(fractionAt(zoomed, 100)).toBeCloseTo(fractionAt(NO_ZOOM, 100));

  const dragged = moveZoom(area, widePicture, zoomed, { dx: 10_000 });
  expect(getPictureFrame(area, widePicture, dragged).left).toBeCloseTo(0);
  expect(moveZoom(area, widePicture, zoomed, { factor: 0.01 })).toEqual(NO_ZOOM);
  expect(moveZoom(area, widePicture, zoomed, { factor: 100 }).scale).toBe(5);
});
