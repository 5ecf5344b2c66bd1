/** Samples per second. Enough for speech, and small enough to upload: 2 MB per minute. */
const SAMPLE_RATE = 16_000;
const HEADER_BYTES = 44;
const MAX_SAMPLE = 32_767;

/** Returns a mono WAV file, which every device can play. The samples are between -1 and 1. */
export function encodeWav(samples: Float32Array, rate = SAMPLE_RATE) {
  const bytes = samples.length * 2;
  const file = new DataView(new ArrayBuffer(HEADER_BYTES + bytes));
  const writeText = (offset: number, text: string) =>
    Array.from(text, (letter, index) => file.setUint8(offset + index, letter.charCodeAt(0)));
  writeText(0, 'RIFF');
  file.setUint32(4, HEADER_BYTES - 8 + bytes, true);
  writeText(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, rate, true);
  file.setUint32(28, rate * 2, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  writeText(36, 'data');
  file.setUint32(40, bytes, true);
  samples.forEach((sample, index) => {
    file.setInt16(HEADER_BYTES + index * 2, Math.max(-1, Math.min(1, sample)) * MAX_SAMPLE, true);
  });
  return new Blob([file.buffer], { type: 'audio/wav' });
}

/** Converts a recording to WAV. Use it for formats that only some browsers can play. */
export async function toWav(recording: Blob) {
  const decoder = new OfflineAudioContext(1, 1, SAMPLE_RATE);
  const sound = await decoder.decodeAudioData(await recording.arrayBuffer());
  return encodeWav(sound.getChannelData(0));
}
