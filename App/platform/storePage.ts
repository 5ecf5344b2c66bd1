import { Linking } from 'react-native';
import { isIos } from './device';

const ANDROID_PACKAGE = 'com.tiro.app';

export const hasStore = true;
/** On Android `toReview` changes nothing: the same page has the reviews. */
export const openStorePage = (appStoreId: string, toReview = false): Promise<unknown> =>
  Linking.openURL(
    isIos
      ? `itms-apps://apps.apple.com/app/id${appStoreId}${toReview ? '?action=write-review' : ''}`
      : `market://details?id=${ANDROID_PACKAGE}`,
  );
