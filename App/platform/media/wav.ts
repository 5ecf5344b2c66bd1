/** Samples per second. Enough for speech, and small enough to upload: 2 MB per minute. */
const RATE = 16_000;
const HEADER = 44;
const LOUDEST = 32_767;

/** Returns a mono WAV file, which every device can play. The samples are between -1 and 1. */
export function wavOf(samples: Float32Array, rate = RATE) {
  const bytes = samples.length * 2;
  const file = new DataView(new ArrayBuffer(HEADER + bytes));
  const write = (at: number, text: string) =>
    Array.from(text, (letter, index) => file.setUint8(at + index, letter.charCodeAt(0)));
  write(0, 'RIFF');
  file.setUint32(4, HEADER - 8 + bytes, true);
  write(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, rate, true);
  file.setUint32(28, rate * 2, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  write(36, 'data');
  file.setUint32(40, bytes, true);
  samples.forEach((sample, index) => {
    file.setInt16(HEADER + index * 2, Math.max(-1, Math.min(1, sample)) * LOUDEST, true);
  });
  return new Blob([file.buffer], { type: 'audio/wav' });
}

/** Converts a recording whose format only some browsers can play. */
export async function toWav(recording: Blob) {
  const decoder = new OfflineAudioContext(1, 1, RATE);
  const sound = await decoder.decodeAudioData(await recording.arrayBuffer());
  return wavOf(sound.getChannelData(0));
}
