import type { JsonText } from './json';
import type { EquationRecord, JournalAttachment, Le } from './records';
import type { Attachment } from './submissions';

// The rows that the device keeps. Every row but `OfflineLE` has an owner, and whoever reads rows narrows them by it.
// Times called `createdAt` are milliseconds since 1970.

/** A learner's answer to a question of a lesson. */
export type Answer = {
  id: string;
  /** 0 is the user's own copy of the lesson. */
  sessionId: number;
  questionId: number;
  /** The text; for a multiple-choice question the JSON list of its choices. */
  answer: string;
  attachments: JsonText<Attachment[]>;
  attachmentsEducator: JsonText<Attachment[]>;
  LitstOfEquations: JsonText<EquationRecord[]>;
  /** -1 until an educator has given points. */
  Points: number;
  MaxPoints: number;
  /** Dates are kept as the server writes them; empty for none. */
  answeredDate: string;
  commentedDate: string;
  /** Sent, or queued to be sent. */
  submitted: boolean;
  /** Changed on the device since it was submitted. */
  edited: boolean;
  createdAt: number;
  /** The role key. */
  createdBy: string;
};

/** A queued background job; `JobTypes.ts` says what each kind's `data` holds. */
export type BgTask = {
  id: string;
  data: string;
  type: number;
  createdAt: number;
  /** The role key; empty for a job of any role. */
  createdBy: string;
  retryCount: number;
};

/** The phase tab last shown at a point. */
export type LastViewedTab = {
  id: string;
  pointId: number;
  sessionId: number;
  tabIdx: number;
  createdBy: string;
};

/** A whole lesson, shared by every account on the device. */
export type OfflineLE = {
  id: number;
  data: JsonText<Le>;
  createdAt: number;
  /** All its media files are on the device. */
  isDownloaded: boolean;
  /** How many media files the download has. */
  downloadSize: number;
  isCurrentlyDownloading: boolean;
  /** The tutorial that comes with the app. */
  isDefaultLE: boolean;
  /** Left by an old database that kept one copy for each account; removed at the start. */
  isDuplicateRecord: boolean;
};

export type AssessmentAnswer = {
  id: string;
  /** The server's id of the answer; 0 before it has one. */
  ARID: number;
  sessionId: number;
  taskId: number;
  assessmentId: number;
  answer: string;
  answeredDate: string;
  attachments: JsonText<Attachment[]>;
  /** The educator's. */
  comment: string;
  submitted: boolean;
  createdAt: number;
  createdBy: string;
};

export type OfflineJournal = {
  /** Made on the device. */
  extId: string;
  /** The server's id; 0 before the first sync. */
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

/** A message of the chat between nearby phones. The owner of all three chat types is the signed-in user name. */
export type ChatMessage = {
  id: string;
  packetId: string;
  groupId: string;
  senderId: string;
  /** Lists are ordered by it, as text. */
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

/** A lesson as one role sees it in one session: the library's entry. */
export type UserGroupLE = {
  id: string;
  leId: number;
  data: JsonText<Le>;
  /** Removed from this role's library. */
  isLeDeleted: boolean;
  username: string;
  createdBy: string;
};

/** A library folder, or a lesson that lies in one. */
export type FolderRow = {
  Id: string;
  FileType: 'Folder' | 'LE';
  /** The containing folder; 0 for the library itself. */
  ParentId?: number | null;
  Title?: string | null;
  CreatedBy: string;

  // Of a folder:
  FolderId?: number | null;
  UserId?: number | null;
  AccountId?: number | null;
  SchoolId?: number | null;
  Updated?: string | null;
  Type?: number | null;
  NumberOfSubLEs?: number | null;
  NumberOfSubCategories?: number | null;

  // Of a lesson:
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
export type TypeName = keyof StoredRecords;

/** The field that names a row of the type. */
type KeyField<Type extends TypeName> = keyof StoredRecords[Type] &
  (Type extends 'OfflineJournal' ? 'extId' : Type extends 'Folders' ? 'Id' : 'id');
export type KeyOf<Type extends TypeName> = Type extends 'OfflineLE' ? number : string;

/** Fields that a new record may leave to the database. */
type Defaulted = {
  BgTask: 'retryCount';
  Answer:
    | 'attachments'
    | 'attachmentsEducator'
    | 'LitstOfEquations'
    | 'Points'
    | 'MaxPoints'
    | 'edited';
};
type DefaultedOf<Type extends TypeName> = keyof StoredRecords[Type] &
  (Type extends keyof Defaulted ? Defaulted[Type] : never);

export type NewRecord<Type extends TypeName> = Omit<StoredRecords[Type], DefaultedOf<Type>> &
  Partial<Pick<StoredRecords[Type], DefaultedOf<Type>>>;

/** The key, and whatever else is to change. */
export type Changes<Type extends TypeName> = Partial<StoredRecords[Type]> &
  Pick<StoredRecords[Type], KeyField<Type>>;
