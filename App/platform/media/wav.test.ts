import { expect, test } from 'vitest';
import { encodeWav } from './wav';

test('a WAV file has a header with its length and sample rate, and samples that are too loud are clipped', async () => {
  const file = encodeWav(new Float32Array([0, 1, -1, 2]), 8000);
  const view = new DataView(await file.arrayBuffer());
  expect(view.byteLength).toBe(44 + 8);
  expect([view.getUint32(4, true), view.getUint32(40, true)]).toEqual([44, 8]);
  expect([view.getUint32(24, true), view.getUint32(28, true)]).toEqual([8000, 16_000]);
  expect([44, 46, 48, 50].map((at) => view.getInt16(at, true))).toEqual([0, 32767, -32767, 32767]);
});
