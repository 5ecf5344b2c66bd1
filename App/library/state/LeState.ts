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
  /** Number of finished files. */
  downloadProgress?: number;
  downloadStopped?: boolean;
};
export type SelectedLe = { id: number; sessionId: number; availableOffline?: boolean };

export type LeState = {
  experiences: Le[];
  /** Lessons by folder id, for the folders that were opened. */
  folderExperiences: Record<string, Le[]>;
  rootFolders: Folder[];
  /** The open folder (last) and the folders around it. */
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
  /** True if only saved lessons are listed, because the server couldn't be reached. */
  isLeListFromDevice: boolean;
  isLeFolderFromDevice: boolean;
  leListReachedBottom: boolean;
  /** One flag for all folders, because only one of them is visible. */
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
