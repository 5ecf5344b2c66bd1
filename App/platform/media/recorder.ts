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
  /** False also during a call or an alarm: iOS pauses the recording then, without an event. */
  isRecording: () => boolean;
  /** Resolves to the address of a temporary file. */
  stop: () => Promise<string>;
  release: () => void;
};

export const MICROPHONE_DENIED = 'Tiro requires microphone permissions to create a recording';

/** Asks for the permission if necessary. Returns null if it is refused, and throws if the user can't be asked again. */
export async function openRecorder(): Promise<Recorder | null> {
  const { granted, canAskAgain } = await requestRecordingPermissionsAsync();
  if (!granted && canAskAgain) return null;
  if (!granted) throw new Error(MICROPHONE_DENIED);
  const { android, ios, ...common } = RecordingPresets.HIGH_QUALITY;
  // `AudioRecorder` doesn't read the `android` and `ios` parts of the preset. Only the package's hook does.
  const recorder = new AudioModule.AudioRecorder({
    ...common,
    ...(isAndroid ? android : ios),
    numberOfChannels: 1,
  });
  const allowSleep = () => void deactivateKeepAwake().catch(() => {});
  return {
    start: async () => {
      // After a failed start (during a call, for example), Android could not prepare the recorder again without this.
      await recorder.stop();
      await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
      await recorder.prepareToRecordAsync();
      recorder.record();
      // Nobody touches the phone while recording, so it would go to sleep, and that would end the recording.
      activateKeepAwakeAsync().catch(() => {});
    },
    isRecording: () => recorder.getStatus().isRecording,
    stop: async () => {
      allowSleep();
      await recorder.stop();
      await setAudioModeAsync({ allowsRecording: false, playsInSilentMode: true }).catch(() => {});
      if (!recorder.uri) throw new Error('Nothing was recorded');
      return recorder.uri;
    },
    release: () => {
      allowSleep();
      recorder.release();
    },
  };
}
