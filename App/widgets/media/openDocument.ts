import { getFileSize, getNameFromPath } from '../../platform/files/Utils';

import { ToastHelper } from '../../shell/store/ToastHelper';
import { showDocument } from './showDocument';

/** Opens a document that is on this device. If that fails, shows an error toast with this `title`. */
export async function openDocument(address: string, title = 'Unable to open the file') {
  try {
    await getFileSize(address);
  } catch {
    return ToastHelper.showError(title, 'Please try again later.');
  }
  try {
    await showDocument(address, getNameFromPath(address));
  } catch {
    ToastHelper.showError(title, 'Please install document viewer app before proceed.');
  }
}
