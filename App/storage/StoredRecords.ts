import type { JsonText } from './json';
import type { EquationRecord, JournalAttachment, Le } from './records';
import type { Attachment } from './submissions';

// The rows in the device's database. All but `OfflineLE` have an owner: always filter by `createdBy`, because several
// users may share the device. `createdAt` is in milliseconds since 1970.

/** An answer to a question of a lesson. Answers in assessments are in `AssessmentAnswer`. */
export type Answer = {
  id: string;
  /** 0 for the user's own copy of the lesson, whose answers are not sent to the server. */
  sessionId: number;
  questionId: number;
  /** A text; for a multiple-choice question, a JSON list of all choices with `selected`. */
  answer: string;
  attachments: JsonText<Attachment[]>;
  attachmentsEducator: JsonText<Attachment[]>;
  LitstOfEquations: JsonText<EquationRecord[]>;
  /** -1 until an educator has marked the answer. */
  Points: number;
  MaxPoints: number;
  /** An ISO date in the server's format; '' for none. `commentedDate` likewise. */
  answeredDate: string;
  commentedDate: string;
  /** Sent to the server, or queued for it. */
  submitted: boolean;
  /** Changed on the device since it was submitted. */
  edited: boolean;
  createdAt: number;
  /** Role key of the owner. */
  createdBy: string;
};

/** A queued job. `JobPayloads` in JobTypes.ts describes the `data` of each type. */
export type BgTask = {
  id: string;
  data: string;
  type: number;
  createdAt: number;
  /** Role key of the owner; '' if any role may run the job. */
  createdBy: string;
  retryCount: number;
};

/** Which phase of a point was open last. */
export type LastViewedTab = {
  id: string;
  pointId: number;
  sessionId: number;
  tabIdx: number;
  createdBy: string;
};

/** A whole lesson. It has no owner, because all users of the device share it. */
export type OfflineLE = {
  id: number;
  data: JsonText<Le>;
  createdAt: number;
  /** True once all its media files are on the device. */
  isDownloaded: boolean;
  /** The number of media files; -1 for a lesson that was opened but not downloaded. */
  downloadSize: number;
  isCurrentlyDownloading: boolean;
  /** True for the tutorial, which comes with the app. */
  isDefaultLE: boolean;
  /** True for superfluous rows of an old database, which had one copy per user. The app deletes them when it starts. */
  isDuplicateRecord: boolean;
};

export type AssessmentAnswer = {
  id: string;
  /** The answer's id on the server; 0 until it was sent. */
  ARID: number;
  sessionId: number;
  taskId: number;
  assessmentId: number;
  answer: string;
  answeredDate: string;
  attachments: JsonText<Attachment[]>;
  /** Written by the educator. */
  comment: string;
  submitted: boolean;
  createdAt: number;
  createdBy: string;
};

export type OfflineJournal = {
  /** The id that the device gives to a new entry. */
  extId: string;
  /** The id on the server; 0 until the entry was sent. */
  journalId: number;
  journalDate: string;
  answeredDate: string;
  attachments: JsonText<JournalAttachment[]>;
  LitstOfEquations: JsonText<EquationRecord[]>;
  content: string;
  journalTags: string;
  name: string;
  createdAt: number;
  createdBy: string;
};

/** A message of the Bluetooth chat. In all three chat tables, the owner is the user name and not the role key. */
export type ChatMessage = {
  id: string;
  packetId: string;
  groupId: string;
  senderId: string;
  /** Milliseconds since 1970, but sorted as text. */
  timestamp: string;
  message: string;
  delivered: boolean;
  error: boolean;
  createdBy: string;
};

export type ChatGroup = { id: string; groupId: string; unreadMessages: number; createdBy: string };

export type ChatContact = {
  id: string;
  userId: string;
  username: string;
  colorCode: string;
  bluetoothId: string;
  createdBy: string;
};

/** A role's library entry for a lesson. There is one for each session in which the role has the lesson. */
export type UserGroupLE = {
  id: string;
  leId: number;
  data: JsonText<Le>;
  /** True if the role has removed the lesson from its library. */
  isLeDeleted: boolean;
  username: string;
  createdBy: string;
};

/** A folder of the library, or a lesson in a folder. */
export type FolderRow = {
  Id: string;
  FileType: 'Folder' | 'LE';
  /** Id of the parent folder; 0 at the top level of the library. */
  ParentId?: number | null;
  Title?: string | null;
  CreatedBy: string;

  // Only for folders:
  FolderId?: number | null;
  UserId?: number | null;
  AccountId?: number | null;
  SchoolId?: number | null;
  Updated?: string | null;
  Type?: number | null;
  NumberOfSubLEs?: number | null;
  NumberOfSubCategories?: number | null;

  // Only for lessons:
  LeId?: number | null;
  SessionId?: number | null;
  SessionName?: string | null;
  SubjectName?: string | null;
};

export type StoredRecords = {
  Answer: Answer;
  BgTask: BgTask;
  LastViewedTab: LastViewedTab;
  OfflineLE: OfflineLE;
  AssessmentAnswer: AssessmentAnswer;
  OfflineJournal: OfflineJournal;
  ChatMessages: ChatMessage;
  ChatGroups: ChatGroup;
  ChatContacts: ChatContact;
  UserGroupLE: UserGroupLE;
  Folders: FolderRow;
};
export type TableName = keyof StoredRecords;

type KeyField<Type extends TableName> = keyof StoredRecords[Type] &
  (Type extends 'OfflineJournal' ? 'extId' : Type extends 'Folders' ? 'Id' : 'id');
export type KeyOf<Type extends TableName> = Type extends 'OfflineLE' ? number : string;

/** Fields that a new record may omit, because the database has default values for them. */
type FieldsWithDefault = {
  BgTask: 'retryCount';
  Answer:
    | 'attachments'
    | 'attachmentsEducator'
    | 'LitstOfEquations'
    | 'Points'
    | 'MaxPoints'
    | 'edited';
};
type FieldsWithDefaultOf<Type extends TableName> = keyof StoredRecords[Type] &
  (Type extends keyof FieldsWithDefault ? FieldsWithDefault[Type] : never);

export type NewRecord<Type extends TableName> = Omit<
  StoredRecords[Type],
  FieldsWithDefaultOf<Type>
> &
  Partial<Pick<StoredRecords[Type], FieldsWithDefaultOf<Type>>>;

/** The key, and only the fields to change. */
export type Changes<Type extends TableName> = Partial<StoredRecords[Type]> &
  Pick<StoredRecords[Type], KeyField<Type>>;
