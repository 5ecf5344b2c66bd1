import { expect, test } from 'vitest';
import { encodeWav } from './wav';

test('the header of a WAV file contains its size and its sample rate', async () => {
  const view = new DataView(await encodeWav(new Float32Array(4), 8000).arrayBuffer());
  // A header of 44 bytes, and four samples of 2 bytes
  expect(view.byteLength).toBe(44 + 8);
  // The size of the file without its first 8 bytes, and the size of the samples
  expect([view.getUint32(4, true), view.getUint32(40, true)]).toEqual([44, 8]);
  // Samples per second, and bytes per second
  expect([view.getUint32(24, true), view.getUint32(28, true)]).toEqual([8000, 16_000]);
});

test('when a WAV file is created, samples above the maximum volume are reduced to the maximum', async () => {
  // The maximum volume is 1 or -1. In the file, it is 32767 or -32767.
  const file = encodeWav(new Float32Array([0, 1, -1, 2]));
  const view = new DataView(await file.arrayBuffer());
  expect([44, 46, 48, 50].map((at) => view.getInt16(at, true))).toEqual([0, 32767, -32767, 32767]);
});
