import { closeLayer, openLayer } from '../layers/layers';

/**
 * Takes a photo or video. Returns its URL, which is valid until the browser tab is closed, or null if the user cancels.
 */
export async function openCamera(kind: 'image' | 'video'): Promise<string | null> {
  const [{ CameraPage }, { canRecordVideo, closeStream, openStream }] = await Promise.all([
    import('./CameraPage.web'),
    import('../../platform/media/camera.web'),
  ]);
  if (kind === 'video' && !canRecordVideo()) {
    throw new Error('This browser cannot record films. Please choose one from your files.');
  }
  const stream = await openStream({
    video: { facingMode: 'environment' },
    audio: kind === 'video',
  });
  return new Promise((resolve) => {
    const end = (url: string | null) => {
      closeStream(stream);
      closeLayer(id);
      resolve(url);
    };
    const id = openLayer({
      placement: 'full',
      onClose: () => end(null),
      content: <CameraPage kind={kind} stream={stream} onEnd={end} />,
    });
  });
}
