// The microphone.
import {
  AudioModule,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio';
import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';
import { isAndroid } from '../device';

export type Recorder = {
  start: () => Promise<void>;
  /** Not while a call or an alarm has the microphone: iPhones then pause it without a word. */
  isRecording: () => boolean;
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
  const { android, ios, ...common } = RecordingPresets.HIGH_QUALITY;
  // The recorder itself takes one flat record; only the package's hook sorts the platforms out.
  const recorder = new AudioModule.AudioRecorder({
    ...common,
    ...(isAndroid ? android : ios),
    numberOfChannels: 1,
  });
  const mayDarken = () => void deactivateKeepAwake().catch(() => {});
  return {
    start: async () => {
      // After a start that failed, as in a call, Android's recorder would not be prepared again.
      await recorder.stop();
      await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
      await recorder.prepareToRecordAsync();
      recorder.record();
      // Nobody touches the phone meanwhile, and its pause would end the recording.
      activateKeepAwakeAsync().catch(() => {});
    },
    isRecording: () => recorder.getStatus().isRecording,
    stop: async () => {
      mayDarken();
      await recorder.stop();
      await setAudioModeAsync({ allowsRecording: false, playsInSilentMode: true }).catch(() => {});
      if (!recorder.uri) throw new Error('Nothing was recorded');
      return recorder.uri;
    },
    release: () => {
      mayDarken();
      recorder.release();
    },
  };
}
