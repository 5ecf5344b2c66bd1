import type { Country } from '../../services/accountRecords';
import type { City, NamedEntry } from '../../services/LeApi';
import type { Folder, Le } from '../../storage/records';

/** A lesson that is downloaded or being downloaded. */
export type Download = {
  id: number;
  name: string;
  createdAt: number;
  isDownloaded: boolean;
  /** Number of files to download, not bytes. */
  downloadSize: number;
  /** Number of files that are already downloaded. */
  downloadProgress?: number;
  downloadStopped?: boolean;
};
export type SelectedLe = { id: number; sessionId: number; availableOffline?: boolean };

export type LeState = {
  experiences: Le[];
  /** Lessons by folder id, for the folders that were opened. */
  folderExperiences: Record<string, Le[]>;
  rootFolders: Folder[];
  /** The path to the open folder: first a top-level folder, last the open folder. Empty if no folder is open. */
  folderStack: Folder[];
  folderTree: Folder[];
  downloads: {
    attempting: boolean;
    selectedLEs: SelectedLe[];
    downloadList: Download[];
    /** True if the last file couldn't be saved because the disk was full. */
    isDiskFull: boolean;
  };
  countries: Country[];
  cities: City[];
  subjects: NamedEntry[];
  school_levels: NamedEntry[];
  syllabus: NamedEntry[];
  /** True if only lessons saved on this device are listed, because the server hasn't sent the list. */
  isLeListFromDevice: boolean;
  isLeFolderFromDevice: boolean;
  leListReachedBottom: boolean;
  /** One flag for all folders, because only one folder is visible at a time. */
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
