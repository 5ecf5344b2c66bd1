import { DISK_FULL } from '../../platform/files/Utils';
import type { ActionOf, ReducerHandlers } from '../../shell/store/slices';
import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import { changeEntries, editLists } from './entries';
import type { Download, LeState, SelectedLe } from './LeState';

/** Either one lesson, with the folder that it was selected in, or all lessons that were ticked in select mode. */
export type DownloadSelection = { id: number; sessionId: number; folderId?: number } | SelectedLe[];

export const Actions = {
  leAddToDownloads: (toDownload: DownloadSelection) =>
    ({ type: 'LE_ADD_TO_DOWNLOADS', toDownload }) as const,
  leStartDownloads: () => ({ type: 'LE_START_DOWNLOAD_JOB' }) as const,
  /**
   * Dispatched after the last file of a lesson was downloaded. Files that the server doesn't have are skipped. Not
   * dispatched if all files were already on the device.
   */
  leDownloadSuccess: (id: number) => ({ type: 'LE_DOWNLOAD_SUCCESS', id }) as const,
  leDownloadFailure: (errorMessage: string) =>
    ({ type: 'LE_DOWNLOAD_FAILURE', errorMessage }) as const,
  stopDownloads: (id: number) => ({ type: 'LE_STOP_DOWNLOAD', id }) as const,
  leResumeDownload: () => ({ type: 'LE_DOWNLOAD_RESUME' }) as const,
  /** `id` is the id of the download job, not of the lesson. */
  leDeleteDownloadUrl: (url: string, id: string) =>
    ({ type: 'LE_DELETE_CURRENT_URL', url, id }) as const,
  leSetDownloadFlag: (downloadFlag: boolean) =>
    ({ type: 'LE_SET_DOWNLOAD_FLAG', downloadFlag }) as const,
  leDownloadComplete: () => ({ type: 'LE_DOWNLOAD_COMPLETE' }) as const,

  leDeleteAttempt: (id: number) => ({ type: 'LE_DELETE_ATTEMPT', id }) as const,
  leDeleteAttemptNoMsg: (id: number) => ({ type: 'LE_DELETE_ATTEMPT_NO_MSG', id }) as const,
  leDeleteFailure: (errorMessage: string) => ({ type: 'LE_DELETE_FAILURE', errorMessage }) as const,
  /** `leListData` has the lessons of all running sessions. All other saved lessons are removed from the device. */
  leDeleteHubEndedLEAttempt: (leListData: Pick<Le, 'LeId' | 'SessionId'>[]) =>
    ({ type: 'LE_DELETE_HUB_ENDED_LE_ATTEMPT', leListData }) as const,
  leDeleteHubEndedLESuccess: () => ({ type: 'LE_DELETE_HUB_ENDED_LE_SUCCESS' }) as const,
  leDeleteHubEndedLEFailure: (errorMessage: string) =>
    ({ type: 'LE_DELETE_HUB_ENDED_LE_FAILURE', errorMessage }) as const,

  leSetIsDownloaded: (id: number, isDownloaded: boolean) =>
    ({ type: 'LE_SET_IS_AVAILABLE_OFFLINE', id, isDownloaded }) as const,
  leSetIsDownloading: (id: number, isDownloading: boolean) =>
    ({ type: 'LE_SET_DOWNLOADING_FLAG', id, isDownloading }) as const,

  leAddSelectedLE: (id: number, sessionId: number, availableOffline: boolean) =>
    ({ type: 'LE_ADD_SELECTED_LE', id, sessionId, availableOffline }) as const,
  leRemoveSelectedLE: (id: number, sessionId: number) =>
    ({ type: 'LE_REMOVE_SELECTED_LE', id, sessionId }) as const,
  leClearSelectedLEs: () => ({ type: 'LE_CLEAR_SELECTED_LE' }) as const,

  loadDownloads: () => ({ type: 'LE_GET_DOWNLOAD_LIST' }) as const,
  loadDownloadsSuccess: (result: Download[]) =>
    ({ type: 'LE_LOAD_DOWNLOADS_SUCCESS', result }) as const,
  leUpdateDownloadProgress: (id: number, progressCount: number) =>
    ({ type: 'LE_UPDATE_DOWNLOAD_PROGRESS', id, progressCount }) as const,
  leSetDownloadSize: (id: number, downloadSize: number) =>
    ({ type: 'LE_SET_DOWNLOAD_SIZE', id, downloadSize }) as const,
};

const mergeDownloads = (state: LeState, downloads: Partial<LeState['downloads']>): LeState => ({
  ...state,
  downloads: { ...state.downloads, ...downloads },
});

function updateDownload(state: LeState, id: number, change: Partial<Download>): LeState {
  const { downloadList } = state.downloads;
  if (!downloadList.some((download) => download.id === id)) return state;
  return mergeDownloads(state, {
    downloadList: downloadList.map((download) =>
      download.id === id ? { ...download, ...change } : download,
    ),
  });
}

export const ACTION_HANDLERS: ReducerHandlers<LeState, ActionOf<typeof Actions>> = {
  LE_SET_IS_AVAILABLE_OFFLINE: (state, { id, isDownloaded }) =>
    updateDownload(
      editLists(state, (list) => {
        // An entry without a `LeId` comes from this device, not from the server. Remove it from the list when the saved
        // lesson is deleted, because the lesson can't be opened any more.
        const isUnavailable = (le: Le) => !isDownloaded && !le.LeId && le.Id === id;
        return changeEntries(
          list.some(isUnavailable) ? list.filter((le) => !isUnavailable(le)) : list,
          (le) => (Accessors.LE.getId(le) === id ? { isOffline: isDownloaded } : undefined),
        );
      }),
      id,
      { isDownloaded },
    ),
  LE_SET_DOWNLOADING_FLAG: (state, { id, isDownloading }) =>
    editLists(state, (list) =>
      changeEntries(list, (le) =>
        Accessors.LE.getId(le) === id ? { isCurrentlyDownloading: isDownloading } : undefined,
      ),
    ),

  LE_GET_DOWNLOAD_LIST: (state) => mergeDownloads(state, { attempting: true }),
  LE_LOAD_DOWNLOADS_SUCCESS: (state, { result }) =>
    mergeDownloads(state, { attempting: false, downloadList: result }),
  LE_DOWNLOAD_FAILURE: (state, { errorMessage }) =>
    mergeDownloads(state, { isDiskFull: errorMessage === DISK_FULL }),
  LE_UPDATE_DOWNLOAD_PROGRESS: (state, { id, progressCount }) =>
    updateDownload(mergeDownloads(state, { isDiskFull: false }), id, {
      downloadProgress: progressCount,
    }),
  LE_SET_DOWNLOAD_SIZE: (state, { id, downloadSize }) =>
    updateDownload(state, id, { downloadSize, downloadProgress: 0 }),
  LE_STOP_DOWNLOAD: (state, { id }) => updateDownload(state, id, { downloadStopped: true }),

  LE_ADD_SELECTED_LE: (state, { id, sessionId, availableOffline }) =>
    mergeDownloads(state, {
      selectedLEs: [...state.downloads.selectedLEs, { id, sessionId, availableOffline }],
    }),
  LE_REMOVE_SELECTED_LE: (state, { id, sessionId }) =>
    mergeDownloads(state, {
      selectedLEs: state.downloads.selectedLEs.filter(
        (le) => le.id !== id || le.sessionId !== sessionId,
      ),
    }),
  LE_CLEAR_SELECTED_LE: (state) =>
    state.downloads.selectedLEs.length ? mergeDownloads(state, { selectedLEs: [] }) : state,
};
