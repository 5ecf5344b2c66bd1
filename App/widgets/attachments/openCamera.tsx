import {
  getPendingResultAsync,
  launchCameraAsync,
  requestCameraPermissionsAsync,
  UIImagePickerControllerQualityType,
} from 'expo-image-picker';
import { isIos } from '../../platform/device';
import { saveVideoToCameraRoll } from '../../platform/files/Utils';
import { ToastHelper } from '../../shell/store/ToastHelper';

/** Android may end the app while its camera is open. What was taken waits, and comes when the camera is asked again. */
async function takenBefore(kind: 'image' | 'video') {
  const result = await getPendingResultAsync();
  const taken = result && 'assets' in result ? result.assets?.[0] : undefined;
  return taken?.type === kind ? taken : undefined;
}

/** Takes a photo or film with the system's camera: its address, which does not last, or nothing. */
export async function openCamera(kind: 'image' | 'video'): Promise<string | null> {
  const before = await takenBefore(kind);
  if (before) {
    ToastHelper.showInfo('Here is what you took before', 'Your phone had closed Tiro meanwhile.');
    return before.uri;
  }
  const { granted } = await requestCameraPermissionsAsync();
  if (!granted) throw new Error('Tiro may not use the camera.');
  const { assets } = await launchCameraAsync({
    mediaTypes: kind === 'image' ? 'images' : 'videos',
    quality: 0.8,
    // Films travel over school networks.
    videoQuality: UIImagePickerControllerQualityType.VGA640x480,
  });
  const address = assets?.[0]?.uri ?? null;
  // Only Android's camera keeps its films by itself.
  if (address && kind === 'video' && isIos) saveVideoToCameraRoll(address).catch(() => {});
  return address;
}
