// The computer's camera and microphone.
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

/** Records until the answer is called, which gives the address of the recording; it dies with the page. */
export function record(stream: MediaStream, kind: 'audio' | 'video') {
  // Every device plays this, and the services take no other.
  const mp4 = `${kind}/mp4`;
  const mimeType = MediaRecorder.isTypeSupported(mp4) ? mp4 : undefined;
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: 128_000 });
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  recorder.start();
  return () =>
    new Promise<string>((resolve) => {
      // Without the codecs, by which nobody would know the file again.
      const type = recorder.mimeType.replace(/;.*/, '');
      recorder.onstop = () => resolve(URL.createObjectURL(new Blob(parts, { type })));
      recorder.stop();
    });
}
