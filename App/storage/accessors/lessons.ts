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
import { createFieldGetter, type Maybe, toAssetUrl, toImageUrl, toList } from './fields';
import { mediaOfLe } from './media';

const userTypeOf = (le: LeFields) => le.UserType ?? le.SessionUserType;

function formatDuration(minutes: number) {
  return minutes > 60 ? `${Math.round(minutes / 6) / 10} hr(s)` : `${minutes} min(s)`;
}

const leField = createFieldGetter<LeFields>();

/** The getters work for library entries, for whole lessons from the server, and for lessons in the Redux store. */
export const LE = {
  /** In library entries, the lesson's id is in `LeId`, and `Id` is 0. */
  getId: (record: LeFields) => record.LeId || record.Id || 0,
  getName: leField('Name', ''),
  getSummary: leField('Summary'),
  getSummaryPOI: leField('SummaryPOI'),
  getAuthorId: leField('AuthId'),
  getAuthorName: leField('AuthorName'),
  getAuthorProfileImage: (record: LeFields) => toImageUrl(record.AuthProfileImagePath),
  getCoverImage: (record: LeFields) => toAssetUrl(record.CoverImagePath),
  getAddress: leField('Address'),
  getLocation: leField('City'),
  getCountry: leField('Country'),
  getGrade: (record: LeFields) => record.GradeName || record.SchoolLevel,
  getSubject: (record: LeFields) => record.SubjectName || record.Subject,
  getSyllabus: (record: LeFields) => record.SyllabusName || record.Syllabus,
  getSyllabusCoverage: leField('SyllabusCoverage', ''),
  getConceptualLens: leField('ConceptualLens', ''),
  getInquiryStatement: leField('InquiryStatement', ''),
  getMacroConcept: leField('MacroConcept', ''),
  getMicroConcept: leField('MicroConcept', ''),
  getResources: (record: LeFields) => toList(record.ResourcesNeeded),
  getTag: (record: LeFields) => toList(record.Tag || 'Others'),
  getHasSiteMap: leField('HasSiteMap'),
  getIsDefaultLE: leField('IsDefaultLE', false),
  /** Id of the map that is shown first; -1 if there is none. */
  getRootSitemapId: (record: Maybe<{ Sitemaps?: number[] }>) => record?.Sitemaps?.[0] ?? -1,

  getSessionId: leField('SessionId'),
  getSessionName: leField('SessionName'),
  getSessionUserType: leField('SessionUserType', 0),
  isFacilitator: (record: LeFields) =>
    userTypeOf(record) === 2 || (userTypeOf(record) === 1 && (record.SessionId ?? 0) > 0),
  isLearner: (record: LeFields) => userTypeOf(record) === 3,
  /** Whether this is the user's own copy of the lesson, which belongs to no session. */
  isOwner: (record: LeFields) => record.SessionId === 0,

  getTimeRequired: leField('TimeRequired'),
  getDuration: (record: LeFields) => formatDuration(record.TimeRequired ?? 0),
  /** Whether the lesson has a time limit. */
  getTimeRequiredSelected: leField('TimeRequiredSelected', false),
  getTimeLeft: leField('timeLeft'),
  getIsTimerSyncWithServer: leField('timerSyncWithServer'),

  getFavourite: leField('Favourite'),
  getRating: leField('Rating', 0),
  getOverallRating: leField('OverallRating', 0),
  getUserRating: leField('UserRating'),
  getHasReview: leField('HasReviewed'),
  getShowAnswer: leField('ShowAnswer', false),
  getShowReward: leField('ShowReward', false),
  getReward: leField('Reward'),
  getEducatorComment: leField('EducatorComment'),
  getCommentBy: leField('CommentedBy'),
  getEducatorProfileImagePath: (record: LeFields) =>
    toAssetUrl(record.EducatorProfileImagePath) ?? '',

  getIsOffline: leField('isOffline'),
  isCurrentlyDownloading: leField('isCurrentlyDownloading', false),
  getProgressCount: leField('progressCount'),
  /** Needs a whole lesson from the server. Lessons in the Redux store have only the ids of their maps. */
  getAllMediaUrls: mediaOfLe,
};

export const Sitemap = {
  getImage: (map: Maybe<SitemapFields>) => toAssetUrl(map?.ImagePath) ?? '',
  getPointIds: (map: Maybe<SitemapEntity>) => map?.Points,
};

const pointField = createFieldGetter<PointFields>();

export const Point = {
  getId: pointField('Id'),
  getName: pointField('Name', ''),
  getX: pointField('MarkerXPos'),
  getY: pointField('MarkerYPos'),
  getLabel: pointField('MarkerLabel'),
  /** Id of the map that the pin opens; 0 if the point has phases instead. */
  getLinkSitemapId: pointField('LinkSitemapId'),
};

export const Phase = {
  getId: createFieldGetter<PhaseFields>()('Id'),
  getName: (phase: Maybe<PhaseFields>) => phase?.Tphase?.Name || 'Phase',
  getColor: (phase: Maybe<PhaseFields>) => phase?.Tphase?.Color || 'rgba(156, 184, 229, 1)',
  getIcon: (phase: Maybe<PhaseFields>) =>
    toAssetUrl(phase?.Tphase?.Icon || 'Content/Images/action_active_icon.png'),
};

const stepField = createFieldGetter<StepRecord>();

export const Step = {
  getId: stepField('Id'),
  getPhaseId: stepField('LePhaseId'),
  getStepNo: stepField('StepNo'),
  getType: stepField('Type'),
  getTitle: stepField('Title'),
  getDesc: stepField('Description'),
  getContent: stepField('Content'),
  getContentMarkdown: stepField('ContentMarkdown'),
  getGuide: stepField('Guide'),
  getIsQuestion: stepField('IsQuestion'),
  getQuestion: stepField('Question'),
  getAnswer: stepField('Answer'),
  getAnswerMarkdown: stepField('AnswerMarkdown'),
  getShowSessionAnswer: stepField('SessionShowAnswer'),
  getMaxpoints: stepField('Maxpoints', 0),
  getIsMCQ: (record: StepRecord) => (record.MCQId ?? -1) >= 0,
  getMCQ: stepField('MCQ'),
  getConferenceLink: (record: StepRecord, isFacilitator: boolean) => {
    const link = record.SessionLinks?.[0];
    return (isFacilitator && link?.StartLink) || link?.Link;
  },
  getStartTime: stepField('startTime'),
  getEndTime: stepField('endTime'),
  getTimeLeft: stepField('timeLeft'),
  getIsTimerSyncWithServer: stepField('timerSyncWithServer', false),
};

const mcqField = createFieldGetter<Mcq>();

export const MCQ = {
  getId: mcqField('Id'),
  getQuestion: mcqField('Question'),
  getPoint: mcqField('Point'),
  getType: mcqField('Type'),
  getTime: mcqField('Time', 0),
  getChoices: mcqField('Choices'),
};

const folderField = createFieldGetter<FolderRecord>();

export const Folder = {
  getId: folderField('Id'),
  getTitle: folderField('Title'),
  getParentId: folderField('ParentId'),
  getUserId: folderField('UserId'),
  getAccountId: folderField('AccountId'),
  getSchoolId: folderField('SchoolId'),
  getUpdated: folderField('Updated'),
  getType: folderField('Type'),
  getNumberOfLes: folderField('NumberOfSubLEs', 0),
  getNumberOfSubfolders: folderField('NumberOfSubCategories', 0),
  getFolders: folderField('Folders', []),
  getLes: folderField('LEs', []),
};

export const Download = { getId: createFieldGetter<{ Id: number }>()('Id') };
