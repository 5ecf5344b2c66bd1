import { useEffect } from 'react';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';

/** In select mode, the user ticks several lessons in the library or in a folder, to move or download all of them. */
export function useSelectMode() {
  const send = useSend();
  // The library and its folders share this state: when a folder closes, select mode also ends in the library.
  const isOn = useRead(StoreSelectors.getUiSelectDownload);
  const selectedLes = useRead(StoreSelectors.getLeSelectedToDownload);
  const isOnline = useRead(StoreSelectors.getAppIsOnline);

  const end = () => {
    send(ActionCreators.uiLeSelectDownloadShow(false));
    send(ActionCreators.leClearSelectedLEs());
  };

  useEffect(
    () => () => {
      send(ActionCreators.uiLeSelectDownloadShow(false));
      send(ActionCreators.leClearSelectedLEs());
    },
    [send],
  );

  const start = () => void send(ActionCreators.uiLeSelectDownloadShow(true));
  const move = () => {
    if (isOnline) {
      send(ActionCreators.uiLeSetSelectedLesForMoving(selectedLes));
      send(ActionCreators.navToExperienceFolderManager());
    } else {
      ToastHelper.showError('App is offline', 'Please check your Internet connection.');
    }
    end();
  };
  const download = () => {
    end();
    send(ActionCreators.leAddToDownloads(selectedLes));
  };
  return { isOn, isEmpty: selectedLes.length === 0, start, end, move, download };
}
