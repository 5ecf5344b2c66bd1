import { PermissionsAndroid } from 'react-native';

const { ACCESS_COARSE_LOCATION } = PermissionsAndroid.PERMISSIONS;

/** Android finds devices nearby only for apps that may know where the phone is. */
export const mayUseCoarseLocation = async (title: string, message: string) =>
  (await PermissionsAndroid.check(ACCESS_COARSE_LOCATION)) ||
  (await PermissionsAndroid.request(ACCESS_COARSE_LOCATION, {
    title,
    message,
    buttonPositive: 'OK',
  })) === PermissionsAndroid.RESULTS.GRANTED;
