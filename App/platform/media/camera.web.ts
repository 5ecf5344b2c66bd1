import { toWav } from './wav';

const ERROR_MESSAGES: Record<string, string> = {
  NotAllowedError:
    'Tiro may not use the camera or microphone. Allow it in the settings of the browser or device.',
  NotFoundError: 'There is no camera or microphone.',
  NotReadableError: 'Another program is using the camera or microphone.',
};

export async function openStream(constraints: MediaStreamConstraints) {
  try {
    return await navigator.mediaDevices.getUserMedia(constraints);
  } catch (error) {
    const name = error instanceof DOMException ? error.name : '';
    const readableError = new Error(
      ERROR_MESSAGES[name] ?? 'The camera or microphone cannot be used.',
    );
    throw Object.assign(readableError, { name });
  }
}

export function closeStream(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}

/** Takes a photo. The returned URL is only valid until the browser tab is closed or reloaded. */
export async function takePhoto(video: HTMLVideoElement) {
  const canvas = document.createElement('canvas');
  canvas.width = video.videoWidth;
  canvas.height = video.videoHeight;
  canvas.getContext('2d')?.drawImage(video, 0, 0);
  const photo = await new Promise<Blob | null>((resolve) => {
    canvas.toBlob(resolve, 'image/jpeg', 0.9);
  });
  if (!photo) throw new Error('The camera shows nothing yet.');
  return URL.createObjectURL(photo);
}

/** Formats that all devices can play, in order of preference. The server accepts no other video formats. */
const MIME_TYPES = {
  audio: ['audio/mp4;codecs="mp4a.40.2"'],
  video: ['video/mp4;codecs="avc1.42E01E,mp4a.40.2"', 'video/mp4'],
};
const findSupportedType = (kind: keyof typeof MIME_TYPES) =>
  MIME_TYPES[kind].find((type) => MediaRecorder.isTypeSupported(type));

/** If false, don't record a video: this browser would use a format that the server rejects. */
export const canRecordVideo = () => findSupportedType('video') !== undefined;

/**
 * Returns a function that stops the recording and resolves to its URL. The URL is only valid until the browser tab is
 * closed or reloaded.
 */
export function startRecording(stream: MediaStream, kind: keyof typeof MIME_TYPES) {
  const mimeType = findSupportedType(kind);
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: 128_000 });
  const chunks: Blob[] = [];
  recorder.ondataavailable = ({ data }) => chunks.push(data);
  // The recording ends when `recorder.stop` is called, but also when the camera or microphone is unplugged.
  const ended = new Promise((resolve) => {
    recorder.onstop = resolve;
  });
  recorder.start();
  return async () => {
    if (recorder.state !== 'inactive') recorder.stop();
    await ended;
    // Removes the codecs from the type ("video/mp4;codecs=…"), because other code recognises only "video/mp4".
    const recording = new Blob(chunks, { type: recorder.mimeType.replace(/;.*/, '') });
    return URL.createObjectURL(mimeType ? recording : await toWav(recording));
  };
}
