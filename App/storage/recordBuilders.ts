import { serverNow } from '../services/clock';
import { toJson } from './json';
import type { Folder, JournalAttachment, Le, ServerJournal } from './records';
import type {
  Answer,
  AssessmentAnswer,
  ChatContact,
  ChatGroup,
  ChatMessage,
  FolderRow,
  LastViewedTab,
  OfflineJournal,
  OfflineLE,
  UserGroupLE,
} from './StoredRecords';
import type { AnswerSubmission, Attachment, JournalSubmission } from './submissions';

// These functions return the primary keys of rows. The owner is the first argument, except in the two functions for
// folders, where it is the last.

export const getAnswerPK = (roleKey: string, sessionId: number, questionId: number) =>
  `[${roleKey}]${sessionId}.${questionId}`;
export const getAssessmentAnswerPK = getAnswerPK;
export const getLastViewedTabPK = getAnswerPK;
export const getOfflineChatPK = (userName: string, id: string) => `[${userName}]${id}`;
export const getUserGroupLEPk = (roleKey: string, leId: number, sessionId: number) =>
  `${roleKey}-${leId}-${sessionId}`;
export const getFolderPk = (folder: Pick<Folder, 'Id'>, roleKey: string) =>
  `${roleKey}-${folder.Id}`;
export const getFolderLePk = (le: Pick<Le, 'LeId' | 'SessionId'>, roleKey: string) =>
  `${roleKey}-${le.LeId}-${le.SessionId}`;

/** Returns undefined if the list is missing, because `updateEntity` then keeps the stored list. */
const optionalJson = <Value>(value: Value | undefined) =>
  value === undefined ? undefined : toJson(value);

type AnswerInput = Pick<
  AnswerSubmission,
  'sessionId' | 'questionId' | 'answer' | 'answeredDate' | 'edited'
> &
  Partial<Pick<AnswerSubmission, 'files' | 'files2' | 'LitstOfEquations'>> &
  Partial<Pick<Answer, 'Points' | 'MaxPoints' | 'commentedDate' | 'submitted'>>;

export const newAnswer = (answer: AnswerInput, roleKey: string) => ({
  id: getAnswerPK(roleKey, answer.sessionId, answer.questionId),
  sessionId: answer.sessionId,
  questionId: answer.questionId,
  answer: answer.answer,
  attachments: optionalJson(answer.files),
  attachmentsEducator: optionalJson(answer.files2),
  LitstOfEquations: optionalJson(answer.LitstOfEquations),
  Points: answer.Points,
  MaxPoints: answer.MaxPoints,
  answeredDate: answer.answeredDate,
  commentedDate: answer.commentedDate || '',
  submitted: answer.submitted || false,
  edited: answer.edited,
  createdAt: Date.now(),
  createdBy: roleKey,
});

type DownloadFlags = Pick<OfflineLE, 'isDownloaded' | 'downloadSize' | 'isCurrentlyDownloading'>;

export const newOfflineLE = (
  le: Le,
  flags: DownloadFlags = { isDownloaded: false, downloadSize: 0, isCurrentlyDownloading: false },
): OfflineLE => ({
  id: le.LeId || le.Id || 0,
  data: toJson(le),
  createdAt: Date.now(),
  ...flags,
  isDefaultLE: le.IsDefaultLE || false,
  isDuplicateRecord: false,
});

export const newUserGroupLE = (
  leId: number,
  username: string,
  roleKey: string,
  le: Le,
  isLeDeleted: boolean,
): UserGroupLE => ({
  id: getUserGroupLEPk(roleKey, leId, le.SessionId ?? 0),
  leId,
  username,
  data: toJson(le),
  isLeDeleted,
  createdBy: roleKey,
});

/**
 * `entry` is a record from the server or a submission from the journal's form. The two spell their fields differently.
 */
export const newOfflineJournal = (
  entry: Partial<ServerJournal & JournalSubmission>,
  attachments: JournalAttachment[],
  roleKey: string,
): OfflineJournal => ({
  extId: entry.ExtId || entry.extId || '',
  journalId: entry.Id || entry.journalId || 0,
  // An edited entry keeps its `journalDate`. With the date of the change (`answeredDate`), the entry would move in the
  // list until the journal is reloaded from the server.
  journalDate: entry.JournalDate || entry.journalDate || entry.answeredDate || '',
  answeredDate: entry.AnsweredDate || entry.answeredDate || '',
  attachments: toJson(attachments),
  LitstOfEquations: toJson(entry.LitstOfEquations ?? []),
  content: entry.Content || entry.content || '',
  journalTags: '',
  name: entry.Name || entry.name || 'New Journal',
  createdAt: Date.now(),
  createdBy: roleKey,
});

export const newLastViewedTab = (
  pointId: number,
  sessionId: number,
  tabIdx: number,
  roleKey: string,
): LastViewedTab => ({
  id: getLastViewedTabPK(roleKey, pointId, sessionId),
  pointId,
  sessionId,
  tabIdx,
  createdBy: roleKey,
});

type AssessmentAnswerInput = Pick<
  AssessmentAnswer,
  'ARID' | 'sessionId' | 'taskId' | 'assessmentId'
> &
  Partial<Pick<AssessmentAnswer, 'answer' | 'answeredDate' | 'comment' | 'submitted'>> & {
    files?: Attachment[];
    commentResult?: unknown;
  };

export const newAssessmentAnswer = (
  answer: AssessmentAnswerInput,
  roleKey: string,
): AssessmentAnswer & { commentResult: number } => ({
  id: getAssessmentAnswerPK(roleKey, answer.sessionId, answer.taskId),
  ARID: answer.ARID,
  sessionId: answer.sessionId,
  taskId: answer.taskId,
  assessmentId: answer.assessmentId,
  answer: answer.answer || '',
  answeredDate: answer.answeredDate || '',
  attachments: optionalJson(answer.files) ?? '',
  comment: answer.comment || '',
  // Only used in the Redux store: the database has no such field, and ignores it.
  commentResult: typeof answer.commentResult === 'number' ? answer.commentResult : -1,
  submitted: answer.submitted || false,
  createdAt: serverNow(),
  createdBy: roleKey,
});

export const newOfflineChatMessage = (
  message: Pick<ChatMessage, 'packetId' | 'senderId' | 'timestamp' | 'message' | 'groupId'>,
  userName: string,
): ChatMessage => ({
  id: getOfflineChatPK(userName, message.packetId),
  packetId: message.packetId,
  groupId: message.groupId,
  senderId: message.senderId,
  timestamp: message.timestamp,
  message: message.message,
  delivered: false,
  error: false,
  createdBy: userName,
});

export const newOfflineChatGroup = (groupId: string, userName: string): ChatGroup => ({
  id: getOfflineChatPK(userName, groupId),
  groupId,
  unreadMessages: 0,
  createdBy: userName,
});

export const newOfflineChatContact = (
  userId: string,
  username: string,
  colorCode: string,
  bluetoothId: string,
  userName: string,
): ChatContact => ({
  id: getOfflineChatPK(userName, userId),
  userId,
  username,
  colorCode,
  bluetoothId,
  createdBy: userName,
});

export const newFolder = (folder: Folder, roleKey: string): FolderRow => ({
  Id: getFolderPk(folder, roleKey),
  FolderId: folder.Id,
  ParentId: folder.ParentId || 0,
  Title: folder.Title,
  UserId: folder.UserId,
  AccountId: folder.AccountId,
  SchoolId: folder.SchoolId,
  Updated: folder.Updated,
  Type: folder.Type,
  NumberOfSubLEs: folder.NumberOfSubLEs || 0,
  NumberOfSubCategories: folder.NumberOfSubCategories || 0,
  FileType: 'Folder',
  CreatedBy: roleKey,
});

/** `CategoryId` is the id of the folder that contains the lesson. */
export const newFolderLe = (le: Le & { CategoryId?: number }, roleKey: string): FolderRow => ({
  Id: getFolderLePk(le, roleKey),
  LeId: le.LeId || le.Id,
  SessionId: le.SessionId,
  ParentId: le.CategoryId || 0,
  FileType: 'LE',
  Title: le.Name || '',
  SessionName: le.SessionName,
  SubjectName: le.SubjectName || le.Subject,
  CreatedBy: roleKey,
});
