import { closeStream, openStream, startRecording } from './camera.web';
import type { Recorder } from './recorder';

export type { Recorder } from './recorder';

export const MICROPHONE_DENIED = 'Tiro requires microphone permissions to create a recording';

const openMicrophone = () =>
  openStream({ audio: true }).catch((error: Error) => {
    throw error.name === 'NotAllowedError' ? new Error(MICROPHONE_DENIED) : error;
  });

/** Throws if the user doesn't allow the use of the microphone, or if there is none. */
export async function openRecorder(): Promise<Recorder | null> {
  let stream = await openMicrophone();
  let stopRecording: (() => Promise<string>) | undefined;
  return {
    start: async () => {
      if (!stream.active) stream = await openMicrophone();
      stopRecording = startRecording(stream, 'audio');
    },
    // The stream ends when the microphone is disconnected, or when another program takes it.
    isRecording: () => stream.active,
    stop: async () => {
      if (!stopRecording) throw new Error('Nothing was recorded');
      return stopRecording();
    },
    release: () => closeStream(stream),
  };
}
