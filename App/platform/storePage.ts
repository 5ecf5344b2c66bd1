import { Linking } from 'react-native';
import { isIos } from './device';

const ANDROID_PACKAGE = 'com.tiro.app';

export const hasAppStore = true;
/** `toReview` opens the form for a review. Android has no separate link for it, and always opens the app's page. */
export const openAppStorePage = (appStoreId: string, toReview = false): Promise<unknown> =>
  Linking.openURL(
    isIos
      ? `itms-apps://apps.apple.com/app/id${appStoreId}${toReview ? '?action=write-review' : ''}`
      : `market://details?id=${ANDROID_PACKAGE}`,
  );
