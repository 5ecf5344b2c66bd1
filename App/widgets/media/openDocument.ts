import { getFileSize, getNameFromPath } from '../../platform/files/Utils';

import { ToastHelper } from '../../shell/store/ToastHelper';
import { showDocument } from './showDocument';

/** Opens a document that is on this device. If that fails, shows an error toast with this `title`. */
export async function openDocument(url: string, title = 'Unable to open the file') {
  try {
    await getFileSize(url);
  } catch {
    return ToastHelper.showError(title, 'Please try again later.');
  }
  try {
    await showDocument(url, getNameFromPath(url));
  } catch {
    ToastHelper.showError(title, 'Please install document viewer app before proceed.');
  }
}
