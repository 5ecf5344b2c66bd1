import { isAndroid } from '../../platform/device';
import { dataAddress } from '../../platform/files/dataAddress';
import { isRemote } from '../../platform/files/fileNames';
import { shownAddress } from '../../platform/files/Utils';
import { localCopy } from '../media/useLocalCopy';

/** WebKit lets a page read none of the app's files, nor does Android when the page comes by http, as in a debug build. */
const READS_FILES = isAndroid && !__DEV__;

/** Where a text in a web view finds a picture, film or sound: on this device where it can. */
export async function addressInPage(address: string, tag: string, mayDownload: boolean) {
  if (tag !== 'img' && !READS_FILES) return address;
  const place = await localCopy(address, tag === 'img' && mayDownload);
  if (isRemote(place)) return place;
  if (tag === 'img') return dataAddress(place).catch(() => address);
  return (await shownAddress(place)).shown;
}
