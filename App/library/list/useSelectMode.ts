import { useEffect } from 'react';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';

/** Select mode of the library and of folders: the user ticks lessons, and the header moves or downloads them. */
export function useSelectMode() {
  const send = useSend();
  // Shared by all headers: when a folder closes, its header also ends select mode for the library's header below.
  const isOn = useRead(StoreSelectors.getUiSelectDownload);
  const ticked = useRead(StoreSelectors.getLeSelectedToDownload);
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
      send(ActionCreators.uiLeSetSelectedLesForMoving(ticked));
      send(ActionCreators.navToExperienceFolderManager());
    } else {
      ToastHelper.showError('App is offline', 'Please check your Internet connection.');
    }
    end();
  };
  const download = () => {
    end();
    send(ActionCreators.leAddToDownloads(ticked));
  };
  return { isOn, isEmpty: ticked.length === 0, start, end, move, download };
}
