import { AssessmentFlows } from '../journal/AssessmentFlows';
import { PlanEditFlows } from '../planner/PlanEditFlows';
import { PlayerFlows } from '../player/PlayerFlows';
import type { LeApi } from '../services/LeApi';
import type { StoreApi } from '../services/StoreApi';
import { type Flow, forEachVisit, fork } from '../shell/store/flows';
import * as Comments from './CommentFlows';
import * as Downloads from './downloads/DownloadFlows';
import * as Folders from './folders/FolderFlows';
import * as Lists from './list/ListFlows';
import * as Lookups from './list/LookupFlows';
import * as Progress from './list/ProgressFlows';
import { watchSearchFolders } from './list/SearchFlows';
import * as Opinions from './OpinionFlows';
import * as Qr from './QrFlows';
import * as Removals from './RemovalFlows';

/** What was asked for must be written, or end properly, whoever is here. */
const lastingFlows = (leApi: LeApi): (() => Flow)[] => [
  Removals.watchDelete,
  Removals.watchDeleteNoMsg,
  Removals.watchDeleteHubEndedLE,
  Removals.watchStopDownload,
  Downloads.watchDownload(leApi),
  Downloads.watchDownloadSuccess,
  Downloads.watchListDownloads,
  Downloads.watchAddDownloads,
  Downloads.watchConnection,
  Opinions.watchReviewUpsert,
];

const flowsOfVisit = (leApi: LeApi, storeApi: StoreApi) =>
  forEachVisit([
    Folders.watchGetFolders(leApi),
    Folders.watchCreateFolder(leApi),
    Folders.watchGetLesAndFoldersInFolder(leApi),
    Folders.watchCreateSubfolder(leApi),
    Folders.watchRenameFolder(leApi),
    Folders.watchDeleteFolder(leApi),
    Folders.watchGetFolderTree(leApi),
    Folders.watchConnectLes(leApi),

    Comments.watchListComments(leApi),
    Comments.watchListLEComments(leApi),

    Lists.watchList(leApi),
    Lists.watchLEFolderCompletion(leApi),
    watchSearchFolders,
    Progress.watchListCompletion(leApi),
    Progress.watchSessionResultStatus(leApi),
    Lookups.watchGetAllCountries(leApi),
    Lookups.watchGetAllCities(leApi),
    Lookups.watchGetAllSubjects(leApi),
    Lookups.watchGetAllSchoolLevels(leApi),
    Lookups.watchGetAllSyllabus(leApi),

    Opinions.watchFavorite(leApi),
    Opinions.watchUnfavorite(leApi),
    Opinions.watchSendNotification(leApi),
    Qr.watchScanQrCode(storeApi),
  ]);

/** All that works with the learning service: behind the library, an opened lesson, the assessments and plans. */
export const LeFlows = (leApi: LeApi, storeApi: StoreApi) =>
  function* rootSaga(): Flow {
    const flows = [
      PlayerFlows(leApi),
      flowsOfVisit(leApi, storeApi),
      ...lastingFlows(leApi),
      ...AssessmentFlows(leApi),
      ...PlanEditFlows(leApi),
    ];
    for (const flow of flows) yield* fork(flow);
  };
