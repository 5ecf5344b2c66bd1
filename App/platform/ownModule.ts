import { requireOptionalNativeModule } from 'expo';
import { isAndroid } from './device';

/** Written in Kotlin and Swift, in modules/phone. */
type OwnModule = {
  /** Android: films small into a file of the app, and tells whether the user has taken the film. */
  filmAsync: (output: string) => Promise<boolean>;
  /** Android. */
  addListener: (event: 'unplugged', listener: () => void) => { remove: () => void };
  /** iOS. */
  leaveOutOfBackup: (folder: string) => void;
};

/** Expo's own app has none. */
export const ownModule = requireOptionalNativeModule<OwnModule>('TiroPhone');

/** Android's players of films go on when headphones are pulled out, and everybody around would hear them. */
export const onUnplugged = (listener: () => void) =>
  isAndroid ? ownModule?.addListener('unplugged', listener) : undefined;
