import { PermissionsAndroid } from 'react-native';

const { ACCESS_COARSE_LOCATION } = PermissionsAndroid.PERMISSIONS;

/**
 * Returns whether the app may read the approximate location. Asks the user if the permission wasn't granted yet.
 * Android lets an app find nearby Bluetooth devices only with this permission.
 */
export const requestCoarseLocation = async (title: string, message: string) =>
  (await PermissionsAndroid.check(ACCESS_COARSE_LOCATION)) ||
  (await PermissionsAndroid.request(ACCESS_COARSE_LOCATION, {
    title,
    message,
    buttonPositive: 'OK',
  })) === PermissionsAndroid.RESULTS.GRANTED;
