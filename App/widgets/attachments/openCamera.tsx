import {
  getPendingResultAsync,
  launchCameraAsync,
  requestCameraPermissionsAsync,
  UIImagePickerControllerQualityType,
} from 'expo-image-picker';
import { isAndroid } from '../../platform/device';
import { saveVideoToCameraRoll } from '../../platform/files/Utils';
import { filmedBefore, takeFilm } from '../../platform/media/film';
import { ownModule } from '../../platform/ownModule';
import { ToastHelper } from '../../shell/store/ToastHelper';

const filmsItself = isAndroid && !!ownModule;

/** Android may end the app while its camera is open. What was taken waits, and comes when the camera is asked again. */
async function takenBefore(kind: 'image' | 'video') {
  const result = await getPendingResultAsync();
  const taken = result && 'assets' in result ? result.assets?.[0] : undefined;
  if (taken?.type === kind) return taken.uri;
  return filmsItself && kind === 'video' ? filmedBefore() : undefined;
}

/** Films travel over school networks. Only iOS heeds this. */
async function takeSmallFilm() {
  const { assets } = await launchCameraAsync({
    mediaTypes: 'videos',
    videoQuality: UIImagePickerControllerQualityType.VGA640x480,
  });
  return assets?.[0]?.uri ?? null;
}

/** Takes a photo or film with the system's camera: its address, which does not last, or nothing. */
export async function openCamera(kind: 'image' | 'video'): Promise<string | null> {
  const before = await takenBefore(kind);
  if (before) {
    ToastHelper.showInfo('Here is what you took before', 'Your phone had closed Tiro meanwhile.');
    return before;
  }
  const { granted } = await requestCameraPermissionsAsync();
  if (!granted) throw new Error('Tiro may not use the camera.');
  if (kind === 'image') {
    const { assets } = await launchCameraAsync({ mediaTypes: 'images', quality: 0.8 });
    return assets?.[0]?.uri ?? null;
  }
  const film = await (filmsItself ? takeFilm() : takeSmallFilm());
  if (film) saveVideoToCameraRoll(film).catch(() => {});
  return film;
}
