import { Linking } from 'react-native';
import { isIos } from './device';

const ANDROID_PACKAGE = 'com.tiro.app';

export const hasStore = true;
/** The page where the app is reviewed. */
export const openStorePage = (appStoreId: string): Promise<unknown> =>
  Linking.openURL(
    isIos
      ? `itms-apps://apps.apple.com/app/id${appStoreId}?action=write-review`
      : `market://details?id=${ANDROID_PACKAGE}`,
  );
