import { requireOptionalNativeModule } from 'expo';

/** Written in Kotlin and Swift, in modules/phone. */
type OwnModule = {
  /** Android: films small into a file of the app, and tells whether the user has taken the film. */
  filmAsync: (output: string) => Promise<boolean>;
  /** Android: the user came back by the list of apps, and did not follow the link that Android still tells. */
  isFromRecentApps: () => boolean;
  /** iOS. */
  leaveOutOfBackup: (folder: string) => void;
};

/** Expo's own app has none. */
export const ownModule = requireOptionalNativeModule<OwnModule>('TiroPhone');
