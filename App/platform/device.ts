// What differs between the platforms by a rule of the app itself, and what the device says of itself.
import * as Device from 'expo-device';
import { Directory, Paths } from 'expo-file-system';
import { Platform } from 'react-native';

export const isBrowser = false;
export const isAndroid = Platform.OS === 'android';
/** Which half of a per-platform pair of settings is ours. */
export const isIos = !isAndroid;
export const isIphoneBrowser = false;
/** The code under which the services know this kind of device. */
export const getDeviceType = (): 1 | 2 => (isAndroid ? 1 : 2);
/** The `X-Tiro-Client` header. */
export const clientName = isAndroid ? 'android' : 'ios';

export const deviceFacts = () => ({
  os: `${Device.osName ?? Platform.OS} ${Device.osVersion ?? ''}`.trim(),
  model: `${Device.brand ?? ''} ${Device.modelName || Device.modelId || ''}`.trim(),
  /** As its owner calls it; told where the model is not known. */
  name: Device.modelName ? undefined : (Device.deviceName ?? ''),
});
export const isEmulator = () => !Device.isDevice;
export const isTablet = async () =>
  (await Device.getDeviceTypeAsync()) === Device.DeviceType.TABLET;
/** In bytes. */
export const memoryAndFreeStorage = async () => [Device.totalMemory ?? 0, Paths.availableDiskSpace];

/** Google's services come with a feature that only devices with them have. */
export async function hasPlayServices() {
  if (!isAndroid) return true;
  const features = ['GOOGLE_BUILD', 'GOOGLE_EXPERIENCE'];
  const has = (name: string) =>
    Device.hasPlatformFeatureAsync(`com.google.android.feature.${name}`).catch(() => false);
  return (await Promise.all(features.map(has))).includes(true);
}

/** On iOS the document picker leaves a copy of everything that was picked. */
export async function cleanUpTmpDirectory(except: (string | undefined)[]) {
  if (isAndroid) return;
  const picked = new Directory(Paths.cache, 'DocumentPicker');
  if (!picked.exists) return;
  for (const file of picked.list()) if (!except.includes(file.name)) file.delete();
}
