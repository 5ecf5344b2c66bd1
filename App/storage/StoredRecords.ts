import type { JsonText } from './json';
import type { EquationRecord, JournalAttachment, Le } from './records';
import type { Attachment } from './submissions';

// The rows in the device's database. All tables except `OfflineLE` have an owner: always filter by `createdBy`, because
// several users may share the device. `createdAt` is in milliseconds since 1970.

/** An answer to a question of a lesson. Answers in assessments are in `AssessmentAnswer`. */
export type Answer = {
  id: string;
  /** 0 for the user's own copy of the lesson, whose answers are not sent to the server. */
  sessionId: number;
  questionId: number;
  /** Plain text. For a multiple-choice question, a JSON list of all choices, each with a boolean `selected`. */
  answer: string;
  attachments: JsonText<Attachment[]>;
  attachmentsEducator: JsonText<Attachment[]>;
  LitstOfEquations: JsonText<EquationRecord[]>;
  /** -1 until an educator has marked the answer. */
  Points: number;
  MaxPoints: number;
  /** `answeredDate` and `commentedDate` are ISO dates; '' if there is none. */
  answeredDate: string;
  commentedDate: string;
  /** True if the answer was sent to the server, or is queued to be sent. */
  submitted: boolean;
  /** True if the answer was changed on this device and not submitted since. */
  edited: boolean;
  createdAt: number;
  /** Key of the role that owns the answer: a user may have several roles, such as learner and parent. */
  createdBy: string;
};

/** A queued job. `JobPayloads` in JobTypes.ts describes the `data` of each type. */
export type BgTask = {
  id: string;
  data: string;
  type: number;
  createdAt: number;
  /** The role that created the job, and with which it is sent; '' if the job can be sent with any role. */
  createdBy: string;
  /** How often the server has refused the job. Tries without a reply are not counted. */
  retryCount: number;
};

/** The phase that the user last opened in a point of a lesson. `tabIdx` is its position among the point's phases. */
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
  /**
   * True for a redundant copy of a lesson from an old database, which had one copy per user. The app deletes these rows
   * when it starts.
   */
  isDuplicateRecord: boolean;
};

export type AssessmentAnswer = {
  id: string;
  /** The answer's id on the server; 0 until the answer was sent. */
  ARID: number;
  sessionId: number;
  taskId: number;
  assessmentId: number;
  answer: string;
  answeredDate: string;
  attachments: JsonText<Attachment[]>;
  /** The educator's comment on the answer; '' if there is none. */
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

/** A message of the Bluetooth chat. In the three chat tables, `createdBy` is the user name, not the role key. */
export type ChatMessage = {
  id: string;
  /** The id that the Bluetooth kit has given the message; a random id until the kit has accepted the message. */
  packetId: string;
  groupId: string;
  senderId: string;
  /** Milliseconds since 1970, as a text. */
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

/** A lesson in a role's library. If the role has the lesson in several sessions, there is one row for each. */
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

/** The changes to a record: its key is required, and all other fields are optional. */
export type RecordUpdate<Type extends TableName> = Partial<StoredRecords[Type]> &
  Pick<StoredRecords[Type], KeyField<Type>>;
