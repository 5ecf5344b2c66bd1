import {
  AudioModule,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio';
import { isAndroid } from '../device';

export type Recorder = {
  start: () => Promise<void>;
  /** Check this regularly: during a call or an alarm, iOS pauses the recording without an event. */
  isRecording: () => boolean;
  /** Ends the recording. Resolves to the URL of a temporary file that contains it. */
  stop: () => Promise<string>;
  release: () => void;
};

export const MICROPHONE_DENIED = 'Tiro requires microphone permissions to create a recording';

/**
 * Asks the user for the microphone permission if it wasn't granted yet. Returns null if the user refuses it. Throws if
 * the system doesn't let the app ask again.
 */
export async function openRecorder(): Promise<Recorder | null> {
  const { granted, canAskAgain } = await requestRecordingPermissionsAsync();
  if (!granted && canAskAgain) return null;
  if (!granted) throw new Error(MICROPHONE_DENIED);
  const { android, ios, ...common } = RecordingPresets.HIGH_QUALITY;
  // `AudioRecorder` ignores the preset's fields `android` and `ios`, so their content is passed directly.
  const recorder = new AudioModule.AudioRecorder({
    ...common,
    ...(isAndroid ? android : ios),
    numberOfChannels: 1,
  });
  return {
    start: async () => {
      // Resets the recorder. Otherwise, after a failed start (during a call, for example), Android can't prepare it
      // again.
      await recorder.stop();
      await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
      await recorder.prepareToRecordAsync();
      recorder.record();
    },
    isRecording: () => recorder.getStatus().isRecording,
    stop: async () => {
      await recorder.stop();
      await setAudioModeAsync({ allowsRecording: false, playsInSilentMode: true }).catch(() => {});
      if (!recorder.uri) throw new Error('Nothing was recorded');
      return recorder.uri;
    },
    release: () => recorder.release(),
  };
}
