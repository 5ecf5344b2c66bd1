import { ensureDownloaded } from '../platform/files/Utils';
import { ToastHelper } from '../shell/store/ToastHelper';
import { MediaPlayer } from '../widgets/media/MediaPlayer';
import { openDocument } from '../widgets/media/openDocument';
import { findLocalCopy } from '../widgets/media/useLocalCopy';

const CANNOT_OPEN_MESSAGE = 'Unable open the file';

/** Opens the file's copy on this device or, if there is none, the file on the server. */
export async function openFile(type: string, address: string) {
  const localAddress = await findLocalCopy(address);
  if (type === 'audio') MediaPlayer.playAudio(localAddress);
  else if (type === 'video') MediaPlayer.playAttachedVideo(localAddress);
  else {
    try {
      await openDocument(await ensureDownloaded(address), CANNOT_OPEN_MESSAGE);
    } catch {
      ToastHelper.showError(CANNOT_OPEN_MESSAGE, 'Please try again later.');
    }
  }
}
