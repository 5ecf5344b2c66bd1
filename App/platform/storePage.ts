import { Linking } from 'react-native';
import { isIos } from './device';

const ANDROID_PACKAGE = 'com.tiro.app';

export const hasAppStore = true;
/**
 * Opens the app's page in the app store. On iOS, `toReview` opens the form for a review instead. Android has no link to
 * this form.
 */
export const openAppStorePage = (appStoreId: string, toReview = false): Promise<unknown> =>
  Linking.openURL(
    isIos
      ? `itms-apps://apps.apple.com/app/id${appStoreId}${toReview ? '?action=write-review' : ''}`
      : `market://details?id=${ANDROID_PACKAGE}`,
  );
