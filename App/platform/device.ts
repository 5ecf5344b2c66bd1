import * as Device from 'expo-device';
import { Directory, Paths } from 'expo-file-system';
import { Platform } from 'react-native';

export const isBrowser = false;
export const isAndroid = Platform.OS === 'android';
export const isIos = !isAndroid;
export const isIphoneBrowser = false;
/** Sent to the server together with the push token. 1: Android; 2: iOS. */
export const getDeviceType = (): 1 | 2 => (isAndroid ? 1 : 2);
/** Value of the request header `X-Tiro-Client`. */
export const clientName = isAndroid ? 'android' : 'ios';

export const getDeviceInfo = () => ({
  os: `${Device.osName ?? Platform.OS} ${Device.osVersion ?? ''}`.trim(),
  model: `${Device.brand ?? ''} ${Device.modelName || Device.modelId || ''}`.trim(),
  /** The name that the user has given the device. Only set if the model is unknown. */
  name: Device.modelName ? undefined : (Device.deviceName ?? ''),
});
export const isEmulator = () => !Device.isDevice;
export const isTablet = async () =>
  (await Device.getDeviceTypeAsync()) === Device.DeviceType.TABLET;
/** Both values are in bytes. */
export const getMemoryAndFreeStorage = async () => [
  Device.totalMemory ?? 0,
  Paths.availableDiskSpace,
];

/** Whether Google Play services are installed. If so, an Android device reports at least one of the features below. */
export async function hasPlayServices() {
  if (!isAndroid) return true;
  const features = ['GOOGLE_BUILD', 'GOOGLE_EXPERIENCE'];
  const has = (name: string) =>
    Device.hasPlatformFeatureAsync(`com.google.android.feature.${name}`).catch(() => false);
  return (await Promise.all(features.map(has))).includes(true);
}

/** Deletes the copies that the document picker leaves in the cache on iOS. */
export async function cleanUpTmpDirectory(fileNamesToKeep: (string | undefined)[]) {
  if (isAndroid) return;
  const pickerFolder = new Directory(Paths.cache, 'DocumentPicker');
  if (!pickerFolder.exists) return;
  for (const file of pickerFolder.list()) if (!fileNamesToKeep.includes(file.name)) file.delete();
}
