import { isAndroid } from '../platform/device';
import { downloadFile, getOfflineFilePathFromUrl } from '../platform/Utils';
import { MediaPlayer } from '../widgets/media/MediaPlayer';
import { openDocument } from '../widgets/media/openDocument';
import { ToastHelper } from '../widgets/ToastHelper';

const UNABLE = 'Unable open the file';

/** Plays or opens what is attached to an entry; from the device when it has a copy. */
export async function openFile(type: string, address: string) {
  if (type === 'video' && isAndroid && address.includes('.MOV')) {
    ToastHelper.showError('Video format not supported for viewing');
    return;
  }
  const found = await getOfflineFilePathFromUrl(address).catch(() => address);
  if (type === 'audio') MediaPlayer.playAudio(found);
  else if (type === 'video') MediaPlayer.playVideo(found);
  else {
    try {
      await openDocument(found.startsWith('http') ? await downloadFile(found) : found, UNABLE);
    } catch {
      ToastHelper.showError(UNABLE, 'Please try again later.');
    }
  }
}
