import { requireOptionalNativeModule } from 'expo';
import { isAndroid } from './device';

/** The functions of modules/phone, which is written in Kotlin and Swift. Each exists on one platform only. */
type NativeFunctions = {
  /**
   * Android: opens the camera and records a video in low quality into `output`. Resolves to false if the user cancels.
   */
  filmAsync: (output: string) => Promise<boolean>;
  /** Android: the event is sent when headphones are unplugged. */
  addListener: (event: 'unplugged', listener: () => void) => { remove: () => void };
  /** iOS: excludes the folder from cloud backups, also files that are added to it later. */
  leaveOutOfBackup: (folder: string) => void;
};

/** Null in Expo Go, which can't contain an app's own native modules. */
export const nativeModule = requireOptionalNativeModule<NativeFunctions>('TiroPhone');

/**
 * Use it to pause a video when the headphones are unplugged: Android would continue it through the loudspeaker. On iOS
 * this does nothing and returns undefined.
 */
export const onHeadphonesUnplugged = (listener: () => void) =>
  isAndroid ? nativeModule?.addListener('unplugged', listener) : undefined;
