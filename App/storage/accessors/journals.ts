import type {
  Assessment as AssessmentRecord,
  JournalAttachment as Attachment,
  EquationRecord,
} from '../records';
import { readServerDate } from '../serverDate';
import { assetAddress, createFieldGetter, type Maybe, storedList } from './fields';
import { mediaOfAssessments } from './media';

/** A journal entry from the device's database. */
type Entry = {
  extId: string;
  journalId?: number;
  name?: string;
  content?: string;
  journalDate?: string;
  /** A list as JSON, like the next field. */
  attachments?: string;
  LitstOfEquations?: string;
  LePhaseId?: number;
  SessionId?: number;
  UserId?: number;
  ImagePath?: string;
};
const entry = createFieldGetter<Entry>();
const attachmentsOf = (record: Maybe<Pick<Entry, 'attachments'>>) =>
  storedList<Attachment>(record?.attachments);
const attachmentsOfType = (type: string) => (record: Maybe<Pick<Entry, 'attachments'>>) =>
  attachmentsOf(record).filter((attachment) => attachment.type === type);

export const Journal = {
  getExtId: entry('extId'),
  getJournalId: entry('journalId'),
  getTitle: entry('name'),
  getContent: entry('content'),
  getDate: (record: Pick<Entry, 'journalDate'>) => readServerDate(record.journalDate),
  getAttachments: attachmentsOf,
  getImageAttachments: attachmentsOfType('image'),
  getAudioAttachments: attachmentsOfType('audio'),
  getVideoAttachments: attachmentsOfType('video'),
  getDocAttachments: attachmentsOfType('doc'),
  getLitstOfEquations: (record: Maybe<Pick<Entry, 'LitstOfEquations'>>) =>
    storedList<EquationRecord>(record?.LitstOfEquations),
  getLePhaseId: entry('LePhaseId'),
  getSessionId: entry('SessionId'),
  getUserId: entry('UserId'),
  getProfilePic: ({ ImagePath: path }: Entry) =>
    (path?.startsWith('http') ? path : assetAddress(path)) ?? '',
};

const attachment = createFieldGetter<Attachment>();

export const JournalAttachment = {
  getId: attachment('id'),
  getJournalId: attachment('JournalId'),
  getMediaType: attachment('type'),
  getLocalUri: attachment('LocalUri'),
  /** Returns the URL on the server for an uploaded file, otherwise the local path. */
  getUrl: ({ id, path, type }: Attachment) => {
    if (!path) return '';
    const recordedHere = type === 'video' && /^\/(?:storage|var)/.test(path);
    // An `id` alone doesn't mean that `path` is on the server: files from this device keep their local path.
    const onServer = typeof id === 'number' && !/^(?:http|file:)/.test(path) && !recordedHere;
    return onServer ? (assetAddress(path) ?? '') : path;
  },
};

const assessment = createFieldGetter<AssessmentRecord>();

export const Assessment = {
  getId: assessment('Id'),
  getAssessmentId: assessment('AssessmentId'),
  getDescription: assessment('Description'),
  getAnswer: assessment('Answer'),
  getImage: (record: AssessmentRecord) => assetAddress(record.MediaPath) ?? '',
  getAllMediaUrls: mediaOfAssessments,
};
