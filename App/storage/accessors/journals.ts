import type {
  Assessment as AssessmentRecord,
  JournalAttachment as Attachment,
  EquationRecord,
} from '../records';
import { readServerDate } from '../serverDate';
import { createFieldGetter, type Maybe, parseList, toAssetUrl } from './fields';
import { mediaOfAssessments } from './media';

/** A journal entry as stored in the device's database. */
type StoredEntry = {
  extId: string;
  journalId?: number;
  name?: string;
  content?: string;
  journalDate?: string;
  /** A JSON list, like `LitstOfEquations`. */
  attachments?: string;
  LitstOfEquations?: string;
  LePhaseId?: number;
  SessionId?: number;
  UserId?: number;
  ImagePath?: string;
};
const entryField = createFieldGetter<StoredEntry>();
const attachmentsOf = (record: Maybe<Pick<StoredEntry, 'attachments'>>) =>
  parseList<Attachment>(record?.attachments);
const attachmentsOfType = (type: string) => (record: Maybe<Pick<StoredEntry, 'attachments'>>) =>
  attachmentsOf(record).filter((attachment) => attachment.type === type);

export const Journal = {
  getExtId: entryField('extId'),
  getJournalId: entryField('journalId'),
  getTitle: entryField('name'),
  getContent: entryField('content'),
  getDate: (record: Pick<StoredEntry, 'journalDate'>) => readServerDate(record.journalDate),
  getAttachments: attachmentsOf,
  getImageAttachments: attachmentsOfType('image'),
  getAudioAttachments: attachmentsOfType('audio'),
  getVideoAttachments: attachmentsOfType('video'),
  getDocAttachments: attachmentsOfType('doc'),
  getLitstOfEquations: (record: Maybe<Pick<StoredEntry, 'LitstOfEquations'>>) =>
    parseList<EquationRecord>(record?.LitstOfEquations),
  getLePhaseId: entryField('LePhaseId'),
  getSessionId: entryField('SessionId'),
  getUserId: entryField('UserId'),
  getProfilePic: ({ ImagePath: path }: StoredEntry) =>
    (path?.startsWith('http') ? path : toAssetUrl(path)) ?? '',
};

const attachmentField = createFieldGetter<Attachment>();

export const JournalAttachment = {
  getId: attachmentField('id'),
  getJournalId: attachmentField('JournalId'),
  getMediaType: attachmentField('type'),
  getLocalUri: attachmentField('LocalUri'),
  /** Returns the URL of an uploaded file, and the local path of a file that is not uploaded yet. */
  getUrl: ({ id, path, type }: Attachment) => {
    if (!path) return '';
    const isLocalVideo = type === 'video' && /^\/(?:storage|var)/.test(path);
    // A numeric `id` alone doesn't mean that `path` is on the server: a file that was uploaded from this device keeps
    // its local path.
    const isServerPath = typeof id === 'number' && !/^(?:http|file:)/.test(path) && !isLocalVideo;
    return isServerPath ? (toAssetUrl(path) ?? '') : path;
  },
};

const assessmentField = createFieldGetter<AssessmentRecord>();

export const Assessment = {
  getId: assessmentField('Id'),
  getAssessmentId: assessmentField('AssessmentId'),
  getDescription: assessmentField('Description'),
  getAnswer: assessmentField('Answer'),
  getImage: (record: AssessmentRecord) => toAssetUrl(record.MediaPath) ?? '',
  getAllMediaUrls: mediaOfAssessments,
};
