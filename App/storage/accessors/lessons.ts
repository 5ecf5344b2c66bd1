import type {
  Folder as FolderRecord,
  LeFields,
  Mcq,
  PhaseFields,
  PointFields,
  SitemapEntity,
  SitemapFields,
  Step as StepRecord,
} from '../records';
import { assetAddress, createFieldGetter, listOf, type Maybe, versionedAddress } from './fields';
import { mediaOfLe } from './media';

const userTypeOf = (le: LeFields) => le.UserType ?? le.SessionUserType;

function durationOf(minutes: number) {
  return minutes > 60 ? `${Math.round(minutes / 6) / 10} hr(s)` : `${minutes} min(s)`;
}

const le = createFieldGetter<LeFields>();

/** For library entries, whole lessons from the server, and lessons in the Redux store. */
export const LE = {
  /** In library entries, the lesson's id is in `LeId`, and `Id` is 0. */
  getId: (record: LeFields) => record.LeId || record.Id || 0,
  getName: le('Name', ''),
  getSummary: le('Summary'),
  getSummaryPOI: le('SummaryPOI'),
  getAuthorId: le('AuthId'),
  getAuthorName: le('AuthorName'),
  getAuthorProfileImage: (record: LeFields) => versionedAddress(record.AuthProfileImagePath),
  getCoverImage: (record: LeFields) => assetAddress(record.CoverImagePath),
  getAddress: le('Address'),
  getLocation: le('City'),
  getCountry: le('Country'),
  getGrade: (record: LeFields) => record.GradeName || record.SchoolLevel,
  getSubject: (record: LeFields) => record.SubjectName || record.Subject,
  getSyllabus: (record: LeFields) => record.SyllabusName || record.Syllabus,
  getSyllabusCoverage: le('SyllabusCoverage', ''),
  getConceptualLens: le('ConceptualLens', ''),
  getInquiryStatement: le('InquiryStatement', ''),
  getMacroConcept: le('MacroConcept', ''),
  getMicroConcept: le('MicroConcept', ''),
  getResources: (record: LeFields) => listOf(record.ResourcesNeeded),
  getTag: (record: LeFields) => listOf(record.Tag || 'Others'),
  getHasSiteMap: le('HasSiteMap'),
  getIsDefaultLE: le('IsDefaultLE', false),
  /** Id of the map that is shown first; -1 if there is none. */
  getRootSitemapId: (record: Maybe<{ Sitemaps?: number[] }>) => record?.Sitemaps?.[0] ?? -1,

  getSessionId: le('SessionId'),
  getSessionName: le('SessionName'),
  getSessionUserType: le('SessionUserType', 0),
  isFacilitator: (record: LeFields) =>
    userTypeOf(record) === 2 || (userTypeOf(record) === 1 && (record.SessionId ?? 0) > 0),
  isLearner: (record: LeFields) => userTypeOf(record) === 3,
  /** Whether this is the user's own copy, which belongs to no session. */
  isOwner: (record: LeFields) => record.SessionId === 0,

  getTimeRequired: le('TimeRequired'),
  getDuration: (record: LeFields) => durationOf(record.TimeRequired ?? 0),
  /** Whether the lesson has a time limit. */
  getTimeRequiredSelected: le('TimeRequiredSelected', false),
  getTimeLeft: le('timeLeft'),
  getIsTimerSyncWithServer: le('timerSyncWithServer'),

  getFavourite: le('Favourite'),
  getRating: le('Rating', 0),
  getOverallRating: le('OverallRating', 0),
  getUserRating: le('UserRating'),
  getHasReview: le('HasReviewed'),
  getShowAnswer: le('ShowAnswer', false),
  getShowReward: le('ShowReward', false),
  getReward: le('Reward'),
  getEducatorComment: le('EducatorComment'),
  getCommentBy: le('CommentedBy'),
  getEducatorProfileImagePath: (record: LeFields) =>
    assetAddress(record.EducatorProfileImagePath) ?? '',

  getIsOffline: le('isOffline'),
  isCurrentlyDownloading: le('isCurrentlyDownloading', false),
  getProgressCount: le('progressCount'),
  /** Needs the lesson as the server sends it: the one in the Redux store only has the ids of its maps. */
  getAllMediaUrls: mediaOfLe,
};

export const Sitemap = {
  getImage: (map: Maybe<SitemapFields>) => assetAddress(map?.ImagePath) ?? '',
  getPointIds: (map: Maybe<SitemapEntity>) => map?.Points,
};

const point = createFieldGetter<PointFields>();

export const Point = {
  getId: point('Id'),
  getName: point('Name', ''),
  getX: point('MarkerXPos'),
  getY: point('MarkerYPos'),
  getLabel: point('MarkerLabel'),
  /** Id of the map that the pin opens; 0 if the point has phases instead. */
  getLinkSitemapId: point('LinkSitemapId'),
};

export const Phase = {
  getId: createFieldGetter<PhaseFields>()('Id'),
  getName: (phase: Maybe<PhaseFields>) => phase?.Tphase?.Name || 'Phase',
  getColor: (phase: Maybe<PhaseFields>) => phase?.Tphase?.Color || 'rgba(156, 184, 229, 1)',
  getIcon: (phase: Maybe<PhaseFields>) =>
    assetAddress(phase?.Tphase?.Icon || 'Content/Images/action_active_icon.png'),
};

const step = createFieldGetter<StepRecord>();

export const Step = {
  getId: step('Id'),
  getPhaseId: step('LePhaseId'),
  getStepNo: step('StepNo'),
  getType: step('Type'),
  getTitle: step('Title'),
  getDesc: step('Description'),
  getContent: step('Content'),
  getContentMarkdown: step('ContentMarkdown'),
  getGuide: step('Guide'),
  getIsQuestion: step('IsQuestion'),
  getQuestion: step('Question'),
  getAnswer: step('Answer'),
  getAnswerMarkdown: step('AnswerMarkdown'),
  getShowSessionAnswer: step('SessionShowAnswer'),
  getMaxpoints: step('Maxpoints', 0),
  getIsMCQ: (record: StepRecord) => (record.MCQId ?? -1) >= 0,
  getMCQ: step('MCQ'),
  getConferenceLink: (record: StepRecord, facilitator: boolean) => {
    const link = record.SessionLinks?.[0];
    return (facilitator && link?.StartLink) || link?.Link;
  },
  getStartTime: step('startTime'),
  getEndTime: step('endTime'),
  getTimeLeft: step('timeLeft'),
  getIsTimerSyncWithServer: step('timerSyncWithServer', false),
};

const mcq = createFieldGetter<Mcq>();

export const MCQ = {
  getId: mcq('Id'),
  getQuestion: mcq('Question'),
  getPoint: mcq('Point'),
  getType: mcq('Type'),
  getTime: mcq('Time', 0),
  getChoices: mcq('Choices'),
};

const folder = createFieldGetter<FolderRecord>();

export const Folder = {
  getId: folder('Id'),
  getTitle: folder('Title'),
  getParentId: folder('ParentId'),
  getUserId: folder('UserId'),
  getAccountId: folder('AccountId'),
  getSchoolId: folder('SchoolId'),
  getUpdated: folder('Updated'),
  getType: folder('Type'),
  getNumberOfLes: folder('NumberOfSubLEs', 0),
  getNumberOfSubfolders: folder('NumberOfSubCategories', 0),
  getFolders: folder('Folders', []),
  getLes: folder('LEs', []),
};

export const Download = { getId: createFieldGetter<{ Id: number }>()('Id') };
