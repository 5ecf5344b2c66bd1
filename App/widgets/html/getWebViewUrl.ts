import { isAndroid } from '../../platform/device';
import { toDataUrl } from '../../platform/files/dataUrl';
import { isRemote } from '../../platform/files/fileNames';
import { toDisplayUrl } from '../../platform/files/Utils';
import { findLocalCopy } from '../media/useLocalCopy';

/**
 * Whether a web view can load the app's local files: never on iOS, and not in Android's debug build, where pages in web
 * views are loaded by http.
 */
const CAN_LOAD_LOCAL_FILES = isAndroid && !__DEV__;

/**
 * Returns a URL with which a web view can show a picture, video or sound: if possible, that of the copy on this device.
 */
export async function getWebViewUrl(url: string, tag: string, mayDownload: boolean) {
  if (tag !== 'img' && !CAN_LOAD_LOCAL_FILES) return url;
  const localUrl = await findLocalCopy(url, tag === 'img' && mayDownload);
  if (isRemote(localUrl)) return localUrl;
  if (tag === 'img') return toDataUrl(localUrl).catch(() => url);
  return (await toDisplayUrl(localUrl)).url;
}
