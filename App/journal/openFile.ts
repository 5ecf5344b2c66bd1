import { ensureDownloaded } from '../platform/files/Utils';
import { ToastHelper } from '../shell/store/ToastHelper';
import { MediaPlayer } from '../widgets/media/MediaPlayer';
import { openDocument } from '../widgets/media/openDocument';
import { localCopy } from '../widgets/media/useLocalCopy';

const UNABLE = 'Unable open the file';

/** Uses the file's copy on this device if there is one. */
export async function openFile(type: string, address: string) {
  const localAddress = await localCopy(address);
  if (type === 'audio') MediaPlayer.playAudio(localAddress);
  else if (type === 'video') MediaPlayer.playAttachedVideo(localAddress);
  else {
    try {
      await openDocument(await ensureDownloaded(address), UNABLE);
    } catch {
      ToastHelper.showError(UNABLE, 'Please try again later.');
    }
  }
}
