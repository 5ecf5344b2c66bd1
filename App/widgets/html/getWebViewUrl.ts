import { isAndroid } from '../../platform/device';
import { toDataUrl } from '../../platform/files/dataUrl';
import { isRemote } from '../../platform/files/fileNames';
import { toDisplayUrl } from '../../platform/files/Utils';
import { findLocalCopy } from '../media/useLocalCopy';

/**
 * Whether a web view can load the app's local files. It never can on iOS, and not in the debug build for Android, which
 * loads the pages of web views over HTTP.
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
