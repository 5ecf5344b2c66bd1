// What differs between the platforms by a rule of the app itself.
import * as Device from 'expo-device';
import { Platform } from 'react-native';

const android = Platform.OS === 'android';

export const isBrowser = false;
/** The code under which the services know this kind of device. */
export const getDeviceType = (): 1 | 2 => (android ? 1 : 2);
/** The `X-Tiro-Client` header. */
export const clientName = android ? 'android' : 'ios';
/** Which entry of a per-platform pair of settings or builds is ours. */
export const isIos = !android;

export const deviceFacts = () => ({
  os: `${Device.osName ?? Platform.OS} ${Device.osVersion ?? ''}`.trim(),
  model: `${Device.brand ?? ''} ${Device.modelName || Device.modelId || ''}`.trim(),
});
export const isEmulator = () => !Device.isDevice;
export const isTablet = async () =>
  (await Device.getDeviceTypeAsync()) === Device.DeviceType.TABLET;
