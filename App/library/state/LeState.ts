import type { Country } from '../../services/accountRecords';
import type { City, NamedEntry } from '../../services/LeApi';
import type { Folder, Le } from '../../storage/records';

/** A lesson that the device keeps, or is fetching. */
export type Download = {
  id: number;
  name: string;
  createdAt: number;
  isDownloaded: boolean;
  /** How many files are to be fetched. */
  downloadSize: number;
  /** How many of them are done. */
  downloadProgress?: number;
  downloadStopped?: boolean;
};
export type SelectedLe = { id: number; sessionId: number; availableOffline?: boolean };

export type LeState = {
  experiences: Le[];
  /** The lessons of each folder that was opened. */
  folderExperiences: Record<string, Le[]>;
  rootFolders: Folder[];
  /** The folders opened one inside the other; the last is the one on the screen. */
  folderStack: Folder[];
  folderTree: Folder[];
  downloads: {
    attempting: boolean;
    selectedLEs: SelectedLe[];
    downloadList: Download[];
    /** The last file did not find room on the device. */
    isDiskFull: boolean;
  };
  countries: Country[];
  cities: City[];
  subjects: NamedEntry[];
  school_levels: NamedEntry[];
  syllabus: NamedEntry[];
  /** What is listed came from the device, because the service could not be asked. */
  isLeListFromDevice: boolean;
  isLeFolderFromDevice: boolean;
  leListReachedBottom: boolean;
  /** One mark for all folders: only one is on the screen. */
  leFolderReachedBottom: boolean;
  leListOffset: number | null;
  leFolderOffset: number | null;
};

export const INITIAL_STATE: LeState = {
  experiences: [],
  folderExperiences: {},
  rootFolders: [],
  folderStack: [],
  folderTree: [],
  downloads: { attempting: false, selectedLEs: [], downloadList: [], isDiskFull: false },
  countries: [],
  cities: [],
  subjects: [],
  school_levels: [],
  syllabus: [],
  isLeListFromDevice: false,
  isLeFolderFromDevice: false,
  leListReachedBottom: false,
  leFolderReachedBottom: false,
  leListOffset: null,
  leFolderOffset: null,
};
