// The computer's camera and microphone.
import { toWav } from './wav';

const REFUSALS: Record<string, string> = {
  NotAllowedError: 'Tiro may not use the camera or microphone. The browser keeps that setting.',
  NotFoundError: 'There is no camera or microphone.',
  NotReadableError: 'Another program is using the camera or microphone.',
};

export async function openStream(wanted: MediaStreamConstraints) {
  try {
    return await navigator.mediaDevices.getUserMedia(wanted);
  } catch (error) {
    const name = error instanceof DOMException ? error.name : '';
    const refusal = new Error(REFUSALS[name] ?? 'The camera or microphone cannot be used.');
    throw Object.assign(refusal, { name });
  }
}

export function closeStream(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}

/** What the camera sees now, at an address that dies with the page. */
export async function photographed(view: HTMLVideoElement) {
  const canvas = document.createElement('canvas');
  canvas.width = view.videoWidth;
  canvas.height = view.videoHeight;
  canvas.getContext('2d')?.drawImage(view, 0, 0);
  const photo = await new Promise<Blob | null>((resolve) => {
    canvas.toBlob(resolve, 'image/jpeg', 0.9);
  });
  if (!photo) throw new Error('The camera shows nothing yet.');
  return URL.createObjectURL(photo);
}

/** What every device plays, the best first; the services take no other film. */
const TYPES = {
  audio: ['audio/mp4;codecs="mp4a.40.2"'],
  video: ['video/mp4;codecs="avc1.42E01E,mp4a.40.2"', 'video/mp4'],
};
const typeFor = (kind: keyof typeof TYPES) =>
  TYPES[kind].find((type) => MediaRecorder.isTypeSupported(type));

/** To be asked before a film is taken that nobody could use. */
export const canFilm = () => typeFor('video') !== undefined;

/** Records until the answer is called, which gives the address of the recording; it dies with the page. */
export function record(stream: MediaStream, kind: keyof typeof TYPES) {
  const mimeType = typeFor(kind);
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: 128_000 });
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  // It ends by itself when its camera or microphone is unplugged.
  const ended = new Promise((resolve) => {
    recorder.onstop = resolve;
  });
  recorder.start();
  return async () => {
    if (recorder.state !== 'inactive') recorder.stop();
    await ended;
    // Without the codecs, by which nobody would know the file again.
    const recording = new Blob(parts, { type: recorder.mimeType.replace(/;.*/, '') });
    return URL.createObjectURL(mimeType ? recording : await toWav(recording));
  };
}
