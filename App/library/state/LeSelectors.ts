import { once } from '../../shell/store/once';
import { Accessors } from '../../storage/Accessors';
import type { LeTables } from '../../storage/EntitySchemas';
import type { Folder, Le } from '../../storage/records';
import type { Download, LeState, LessonTimer } from './LeState';
import { phasesOf, pick, pointsFor, pointsOf, questionIdsInPoint, stepsOf } from './tree';

/**
 * Walks the opened lesson once for each id and remembers the answer as long as the lesson is the same. Screens ask on
 * every change of the store, and a new list each time would redraw them.
 */
function walk<Id extends string | number, Value>(from: (lesson: LeTables, id: Id) => Value) {
  const known = new WeakMap<LeTables, Map<Id, Value>>();
  return ({ lesson }: LeState, id: Id): Value => {
    const ofLesson = known.get(lesson) ?? new Map<Id, Value>();
    known.set(lesson, ofLesson);
    const before = ofLesson.get(id);
    if (before !== undefined) return before;
    const value = from(lesson, id);
    ofLesson.set(id, value);
    return value;
  };
}

const NONE: never[] = [];
const NO_TIMER: LessonTimer = {};
const NO_FOLDER: Partial<Folder> = {};

const openLe = ({ lesson }: LeState) => Object.values(lesson.experience)[0];
const answerOf = (state: LeState, sessionId: number, questionId: number) =>
  state.entities.answers[`${sessionId}.${questionId}`];
const byPoint = <Value>(lesson: LeTables, leId: number, of: (pointId: number) => Value) =>
  Object.fromEntries(pointsOf(lesson, leId).map(({ Id }) => [Id, of(Id)]));

const downloadedIds = once(
  (list: Le[]) => new Set(list.filter((le) => le.isOffline).map((le) => Accessors.LE.getId(le))),
);
const oldestFirst = once((list: Download[]) =>
  [...list].sort((one, other) => one.createdAt - other.createdAt),
);

export const Selectors = {
  // The library and its folders
  getListAll: (state: LeState) => state.experiences,
  getListIsFetching: (state: LeState) => state.actions.attemptingList,
  getListFailed: (state: LeState) => state.leListFailed,
  getIsLeListReachedBottom: (state: LeState) => state.leListReachedBottom,
  getLeFolderAll: (state: LeState, folderId: number): Le[] =>
    state.folderExperiences[folderId] ?? NONE,
  getLeFolderIsFetching: (state: LeState) => state.actions.attemptingFolder,
  getLeFolderFailed: (state: LeState) => state.leFolderFailed,
  getIsLeFolderReachedBottom: (state: LeState) => state.leFolderReachedBottom,
  getFoldersAll: (state: LeState) => state.rootFolders,
  getFoldersIsFetching: (state: LeState) => state.actions.attemptingFolders,
  getIsCreatingFolder: (state: LeState) => state.actions.creatingFolder,
  getFolderStack: (state: LeState) => state.folderStack,
  /** An empty record outside of all folders. */
  getCurrentFolder: (state: LeState): Partial<Folder> => state.folderStack.at(-1) ?? NO_FOLDER,
  getLeInFoldersFetching: (state: LeState) => state.actions.gettingLesInFolder,
  getIsRenamingFolder: (state: LeState) => state.actions.renamingFolder,
  getFolderTree: (state: LeState) => state.folderTree,
  getFolderTreeIsFetching: (state: LeState) => state.actions.attemptingFolderTree,
  getFolderMovingLes: (state: LeState) => state.actions.movingLes,

  // What the device keeps
  getDownloadIsFetching: (state: LeState) => state.downloads.attempting,
  getDownloadList: (state: LeState) => oldestFirst(state.downloads.downloadList),
  getSelectedToDownload: (state: LeState) => state.downloads.selectedLEs,
  getIsDownloaded: (state: LeState, leId: number) =>
    downloadedIds(state.experiences).has(leId) ||
    Object.values(state.folderExperiences).some((list) => downloadedIds(list).has(leId)),

  // What the library can be filtered by
  getAllCountries: (state: LeState) => state.countries,
  getAllCities: (state: LeState) => state.cities,
  getAllSubjects: (state: LeState) => state.subjects,
  getAllSchoolLevels: (state: LeState) => state.school_levels,
  getAllSyllabus: (state: LeState) => state.syllabus,
  getAttemptingGetAllCountries: (state: LeState) => state.actions.attemptingGetAllCountries,
  getAttemptingGetAllCities: (state: LeState) => state.actions.attemptingGetAllCities,
  getAttemptingGetAllSubjects: (state: LeState) => state.actions.attemptingGetAllSubjects,
  getAttemptingGetAllSchoolLevels: (state: LeState) => state.actions.attemptingGetAllSchoolLevels,
  getAttemptingGetAllSyllabus: (state: LeState) => state.actions.attemptingGetAllSyllabus,

  // The opened lesson
  getLeIsFetching: (state: LeState) => state.actions.attemptingGet,
  getLeFetchingFailed: (state: LeState) => state.actions.attemptingGetFailed,
  getLearningExperience: (state: LeState, leId: number) => state.lesson.experience[leId],
  /** Its id as a text; nothing when no lesson is open. */
  getSelectedLearningExperience: (state: LeState) => Object.keys(state.lesson.experience)[0],
  getSelectedLeReleaseDate: (state: LeState) => openLe(state)?.ReleaseDate || undefined,
  getSelectedLeDeadlineDate: (state: LeState) => openLe(state)?.DeadlineDate || undefined,
  getSelectedLeIsAllowLateSubmit: (state: LeState) =>
    openLe(state)?.IsAllowedLateSubmission ?? false,
  getHasReviewedLe: (state: LeState) => state.hasThisLeReviewed,
  getStack: (state: LeState) => state.stack,
  getIsSiteMapOpened: (state: LeState) => state.actions.isSiteMapOpened,
  getSitemap: (state: LeState, sitemapId: number) => state.lesson.sitemap[sitemapId],
  /** All of them, by id. */
  getPoints: (state: LeState) => state.lesson.point,
  /** Those with steps: the others would be empty tabs. */
  getPhasesInPoint: walk((lesson, pointId: number) =>
    phasesOf(lesson, pointId).filter((phase) => phase.Steps?.length),
  ),
  getSteps: (state: LeState, stepIds: number[]) => pick(state.lesson.step, stepIds),
  getStepIdsFromPhase: (state: LeState, phaseId: number) => state.lesson.phase[phaseId]?.Steps?.[0],
  /** Every question of the point, also those without a text. */
  getAllQuestionIdsInPoint: walk((lesson, pointId: number) =>
    stepsOf(lesson, pointId).flatMap((step) => (step.IsQuestion ? step.Id : [])),
  ),
  /** By point. */
  getAllStepIdsInLe: walk((lesson, leId: number) =>
    byPoint(lesson, leId, (id) => phasesOf(lesson, id).flatMap((phase) => phase.Steps ?? [])),
  ),
  /** By point: the questions that there is something to answer to. */
  getAllQuestionIdsInLe: walk((lesson, leId: number) =>
    byPoint(lesson, leId, (id) => questionIdsInPoint(lesson, id)),
  ),
  getAllQuestionMaxPointsInLe: walk((lesson, leId: number) =>
    pointsOf(lesson, leId)
      .flatMap(({ Id }) => stepsOf(lesson, Id))
      .reduce((sum, step) => sum + pointsFor(step), 0),
  ),

  // What the learner did in it
  getAnswers: (state: LeState) => state.entities.answers,
  getAnswerAttachments: (state: LeState, sessionId: number, questionId: number) =>
    answerOf(state, sessionId, questionId)?.attachments ?? NONE,
  getAnswerAttachmentsEducator: (state: LeState, sessionId: number, questionId: number) =>
    answerOf(state, sessionId, questionId)?.attachmentsEducator ?? NONE,
  getAnswerLitstOfEquations: (state: LeState, sessionId: number, questionId: number) =>
    answerOf(state, sessionId, questionId)?.LitstOfEquations ?? NONE,
  /** By point; nothing until it was counted. */
  getAnswerCompletion: (state: LeState) => state.entities.pointAnswerCompletion,
  getIsGettingAnswerCompletion: (state: LeState) => state.actions.isGettingAnswerCompletion,
  getAreAnswersMissing: (state: LeState) => state.actions.areAnswersMissing,
  getSyncSuccess: (state: LeState) => state.actions.syncSuccess,
  getSessionResultStatus: (state: LeState) => state.sessionResultStatus,
  getScores: (state: LeState) => state.leScores,
  getQuestionTimer: (state: LeState, sessionId: number, questionId: number) =>
    state.entities.timers[`${sessionId}.${questionId}`],
  /** An empty record for a lesson whose timer nobody has asked for yet. */
  getLeTimer: (state: LeState, sessionId: number, leId: number) =>
    state.leTimer[`${sessionId}.${leId}`] ?? NO_TIMER,
};
