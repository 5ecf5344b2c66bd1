// The microphone.
import {
  AudioModule,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio';

export type Recorder = {
  start: () => Promise<void>;
  /** Answers where the recording is; it does not last there. */
  stop: () => Promise<string>;
  release: () => void;
};

export const DENIED = 'Tiro requires microphone permissions to create a recording';

/** Asks for the microphone first. Nothing when it is refused now, a failure when it is refused for good. */
export async function openRecorder(): Promise<Recorder | null> {
  const { granted, canAskAgain } = await requestRecordingPermissionsAsync();
  if (!granted && canAskAgain) return null;
  if (!granted) throw new Error(DENIED);
  const settings = { ...RecordingPresets.HIGH_QUALITY, numberOfChannels: 1 };
  const recorder = new AudioModule.AudioRecorder(settings);
  return {
    start: async () => {
      await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
      await recorder.prepareToRecordAsync();
      recorder.record();
    },
    stop: async () => {
      await recorder.stop();
      await setAudioModeAsync({ allowsRecording: false, playsInSilentMode: true });
      if (!recorder.uri) throw new Error('Nothing was recorded');
      return recorder.uri;
    },
    release: () => recorder.release(),
  };
}
