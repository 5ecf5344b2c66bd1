// The records that the services send, with the services' own spelling. Read them through `Accessors`.
// A field marked `?` may be absent. What arrives as null is left out: `services/reading.ts`.

/** A date as the services write it, "2021-03-05T14:30:00+00:00". */
export type ServerDate = string;

// ---- Learning experiences ----

export type LeFields = {
  /** Library entries name the lesson here and have an `Id` of 0. */
  LeId?: number;
  Id?: number;
  ExtId?: string;
  Name?: string;
  Summary?: string;
  SummaryPOI?: string;
  /** 0 is the user's own copy, whose answers stay on the device. */
  SessionId?: number;
  SessionName?: string;
  /** The user's part in the session: 2, or 1 with a session, leads it; 3 learns. Library entries say `UserType`. */
  UserType?: number;
  SessionUserType?: number;
  SessionStatus?: number;
  StartDate?: ServerDate;
  EndDate?: ServerDate;
  ReleaseDate?: ServerDate;
  DeadlineDate?: ServerDate;
  IsAllowedLateSubmission?: boolean;
  AuthId?: number;
  AuthorName?: string;
  AuthFirstName?: string;
  AuthLastName?: string;
  AuthProfileImagePath?: string;
  CoverImagePath?: string;
  Rating?: number;
  UserRating?: number;
  OverallRating?: number;
  HasReviewed?: boolean;
  Favourite?: boolean;
  SchoolLevel?: string;
  GradeName?: string;
  Subject?: string;
  SubjectName?: string;
  /** These four only where hubs look for lessons. */
  CountryName?: string;
  CityName?: string;
  SchoolLevels?: { Name: string }[];
  Syllabi?: { Name: string }[];
  Syllabus?: string;
  SyllabusName?: string;
  SyllabusCoverage?: string;
  SegmentName?: string;
  ConceptualLens?: string;
  InquiryStatement?: string;
  MacroConcept?: string;
  MicroConcept?: string;
  Factual?: string;
  Conceptual?: string;
  Debatable?: string;
  Place?: string;
  City?: string;
  Country?: string;
  Address?: string;
  /** Minutes. */
  TimeRequired?: number;
  /** The lesson runs against a timer. */
  TimeRequiredSelected?: boolean;
  Duration?: string;
  ResourcesNeeded?: string | string[];
  Tag?: string | string[];
  Status?: string;
  ShowAnswer?: boolean;
  ShowReward?: boolean;
  Reward?: string;
  EducatorComment?: string;
  CommentedBy?: string;
  EducatorProfileImagePath?: string;
  /** The folder that holds it. */
  CategoryId?: number;
  HasSiteMap?: boolean;
  IsDefaultLE?: boolean;
  /** How far the learner is, as the library shows it. */
  Completion?: number;

  // What the app itself keeps on the record:
  isOffline?: boolean;
  isCurrentlyDownloading?: boolean;
  progressCount?: number;
  timeLeft?: number;
  timerSyncWithServer?: boolean;
};

/** A library entry, or a whole lesson with its tree. */
export type Le = LeFields & { Sitemaps?: Sitemap[] };
/** The lesson as the store keeps it: what it holds is named by id. */
export type LeEntity = LeFields & { Sitemaps?: number[] };

export type SitemapFields = {
  Id: number;
  LeId?: number;
  ParentSMId?: number;
  Description?: string;
  ImagePath?: string;
};
export type Sitemap = SitemapFields & { Points?: Point[] };
export type SitemapEntity = SitemapFields & { Points?: number[] };

export type PointFields = {
  Id: number;
  LeSitemapId?: number;
  Name?: string;
  Summary?: string;
  ResourcesNeeded?: string;
  /** Where the pin stands, as fractions of the picture's width and height. */
  MarkerXPos?: number;
  MarkerYPos?: number;
  MarkerLabel?: string;
  /** The map that the pin opens; 0 for a point with phases of its own. */
  LinkSitemapId?: number;
};
export type Point = PointFields & { Phases?: Phase[] };
export type PointEntity = PointFields & { Phases?: number[] };

/** What all phases of one kind share. */
export type PhaseTemplate = { Id?: number; Name?: string; Icon?: string; Color?: string };

export type PhaseFields = {
  Id: number;
  LePointId?: number;
  /** 1 Knowledge, 2 Action, 3 Reflection. */
  PhaseId?: number;
  Tphase?: PhaseTemplate;
  Guide?: string;
};
export type Phase = PhaseFields & { Steps?: Step[] };
export type PhaseEntity = PhaseFields & { Steps?: number[] };

export type Step = {
  Id: number;
  LePhaseId?: number;
  StepNo?: number;
  /** 0 content; 1 factual, 2 conceptual, 3 debatable question; 4 conference link. */
  Type?: number;
  IsQuestion?: boolean;
  Title?: string;
  Description?: string;
  Content?: string;
  ContentMarkdown?: string;
  Question?: string;
  Answer?: string;
  AnswerMarkdown?: string;
  Guide?: string;
  /** What a right answer is worth. */
  Maxpoints?: number;
  MCQId?: number;
  MCQ?: Mcq;
  SessionLinks?: ConferenceLink[];
  SessionShowAnswer?: boolean;

  // What the app itself keeps on the record:
  startTime?: string;
  endTime?: string;
  timeLeft?: number;
  timerSyncWithServer?: boolean;
};

export type ConferenceLink = { Link?: string; StartLink?: string };

export type Mcq = {
  Id?: number;
  Question?: string;
  Point?: number;
  /** Seconds; 0 for no timer. */
  Time?: number;
  /** 1 single choice, 2 multiple choice. */
  Type?: number;
  Choices?: McqChoice[];
};
export type McqChoice = { Id: number; MCQId?: number; Choice?: string; IsCorrectAnswer?: boolean };

export type Folder = {
  /** 0 is the library itself. */
  Id: number;
  Title?: string;
  ParentId?: number;
  UserId?: number;
  AccountId?: number;
  SchoolId?: number;
  RoleName?: string;
  Updated?: ServerDate;
  /** Not 0 for the default folder, which cannot be deleted. */
  Type?: number;
  NumberOfSubLEs?: number;
  NumberOfSubCategories?: number;
  Folders?: Folder[];
  LEs?: (Le | FolderLe)[];
};
/** A lesson in a folder, as the device names it without a network. */
export type FolderLe = { LEId: number; SessionId: number };

/** Educators' comments on one lesson of one session. */
export type LeComments = {
  LeId: number;
  SessionId: number;
  SessionUserId?: number;
  Comment?: string;
  SessionComments?: AnswerComment[];
};
export type AnswerComment = {
  QuestionId: number;
  SUID?: number;
  SessionId?: number;
  LeId?: number;
  Question?: string;
  Comment?: string;
  /** 0 asks for another try. */
  Result?: number;
  IsSystemComment?: boolean;
};

// ---- What learners hand in ----

export type ServerAttachment = {
  Id: number;
  /** 2 picture, 3 sound, 4 film, 5 document. */
  MediaType: number;
  /** Relative to the asset base; answers and journals use the first, assessments the second. */
  ImagePath?: string;
  MediaPath?: string;
  IsDelete?: boolean;
};

/** An equation, as answers and journals carry it in their `LitstOfEquations`. */
export type EquationRecord = {
  /** The server's, once it is stored there. */
  Id?: number;
  /** Made on the device for a new equation. */
  uniqueId?: string;
  SessionUserId?: number;
  QuestionId?: number;
  /** 1 mathematics, 2 chemistry. */
  EquationType?: number;
  ImagePath?: string;
  /** A data address of an SVG. */
  EquationSVG?: string;
  EquationMML?: string;
  EquationAccessibilityText?: string;
  SRLogId?: number;
};

/** A learner's answer as the session keeps it. */
export type SessionResult = {
  /** 0 or less: not answered yet. */
  SRID: number;
  QuestionId: number;
  SessionResultAnswer?: string;
  AnsweredDate?: ServerDate;
  CommentedDate?: ServerDate;
  Points?: number;
  MaxPoints?: number;
  LitstOfEquations?: EquationRecord[];
  SessionAttachment?: ServerAttachment[];
  SessionAttachmentTeacher?: ServerAttachment[];
};

/** The reply to a submitted answer. */
export type SubmittedAnswer = {
  LeId?: number;
  QuestionId?: number;
  Answer?: string;
  Points?: number;
  MaxPoints?: number;
  AnsweredDate?: ServerDate;
  CommentedDate?: ServerDate;
  SessionAttachment?: ServerAttachment[];
};

export type ServerJournal = {
  Id: number;
  ExtId: string;
  Name?: string;
  Content?: string;
  JournalDate?: ServerDate;
  AnsweredDate?: ServerDate;
  LitstOfEquations?: EquationRecord[];
  ImageAttachments?: ServerAttachment[];
  AudioAttachments?: ServerAttachment[];
  VideoAttachments?: ServerAttachment[];
  DocumentAttachments?: ServerAttachment[];
};

/** A file of a journal entry, as the stored entry lists it. */
export type JournalAttachment = {
  /** The server's id. Absent, or the device's own text, while the file is only here. */
  id?: number | string | null;
  path?: string;
  uri?: string;
  type?: string;
  size?: number;
  /** No service takes it: it stays on this device. */
  isTooLarge?: boolean;
  LocalUri?: string;
  JournalId?: number;
};

// ---- Assessments ----

export type Assessment = {
  AssessmentId: number;
  Id?: number;
  Title?: string;
  Description?: string;
  Answer?: string;
  MediaPath?: string;
  SessionId?: number;
  SessionUserType?: number;
  SessionUserId?: number;
  AssessmentTasks?: AssessmentTask[];
};
export type AssessmentTask = {
  Id: number;
  AssessmentId?: number;
  Description?: string;
  DescriptionMarkdown?: string;
  Answer?: string;
  AnswerMarkdown?: string;
};
export type AssessmentResult = {
  ARID: number;
  SessionId: number;
  AssessmentId: number;
  AssessmentTaskId: number;
  AssessmentResultAnswer?: string;
  AnsweredDate?: ServerDate;
  Comment?: string;
  AssessmentAttachments?: ServerAttachment[];
};

// ---- Plans and timetable ----

export type PlanFields = {
  /** Absent or 0 until a plan that was made offline has reached the server. */
  Id?: number;
  ExtId?: string | null;
  Name?: string;
  Description?: string;
  StartDate?: ServerDate;
  EndDate?: ServerDate;
  /** The server's path, or a file of this device while the cover waits to be sent. */
  ImagePath?: string;
  Introduction?: string;
  Introduction_MarkDown?: string;
  SessionId?: number;
  SessionUserType?: number;
  UserId?: number;
  /** Not 0 on a plan that somebody shared with the user. */
  SharedParentId?: number;
};
export type Plan = PlanFields & { PlanItems?: PlanItem[] };
/** The plan as the store keeps it: its items are named by their `Id`, or by their `ExtId` before they have one. */
export type PlanEntity = PlanFields & { PlanItems?: (number | string)[] };

export type PlanItem = {
  Id?: number;
  ExtId?: string;
  PlanId?: number;
  PlanExtId?: string;
  /** 1 activity, 2 lesson, 3 lodging, 4 car, 5 plane, 6 food, 7 others, 8 other transport. */
  PlanItemTypeId?: number;
  PItemAction?: number;
  Title?: string;
  Name?: string;
  Description?: string | null;
  Notes?: string;
  GeoID?: string;
  Latitude?: number | string;
  Longitude?: number | string;
  StartDate?: ServerDate;
  EndDate?: ServerDate | null;
  /** "HH:mm". */
  Time?: string | null;
  LeId?: number;
  SessionId?: number;
  /** Changes that an older version of the app has queued may carry it. */
  CreatedOffline?: boolean;
  /** The app's own: how far the next place is. */
  distanceAndTime?: string;
};

/** A class, or a plan item that falls on the same day. */
export type TimeTableItem = PlanItem & {
  StartTime?: string;
  EndTime?: string;
  Subject?: string;
  Room?: string;
  HubName?: string;
  SubGroupName?: string;
  LeName?: string;
};

// ---- People and roles ----

export type User = {
  Id?: number;
  FirstName?: string;
  LastName?: string;
  Email?: string;
  ProfileImagePath?: string;
};

export type UserProfile = User & {
  EmailConfirmed?: boolean;
  JoinedDate?: ServerDate;
  AccountType?: number;
  State?: string;
  HeadLine?: string;
  Gender?: string;
  Biography?: string;
  Roles?: string[];
  QrCodePath?: string;
};

/** What a role may do with a feature, as bits: 1 view, 2 create, 4 update, 8 delete. */
export type FeatureClaim = { FeatureName: string; Claims?: number; DeniedClaims?: number };

/** One role that the user may act in; the user slice builds it from the profile. */
export type GroupRole = {
  /** The role key: owner of what the user stores, and a header of most requests. */
  ExtId: string;
  /** For a parent: the child that this role is about. */
  ChildExtId?: string;
  Child?: { firstName?: string; lastName?: string };
  AccountId?: number;
  AccountName?: string;
  AccountType?: number;
  SchoolId?: number;
  SchoolName?: string;
  GroupName?: string;
  ASUId?: number;
  ColorCode?: string;
  GroupClaims?: FeatureClaim[];
  UserClaims?: FeatureClaim[];
  IsLastActive?: boolean;
  /** The chat between nearby phones is allowed. */
  OfflineChat?: boolean;
};

// ---- Hubs ----

export type Hub = {
  Id: number;
  ExtId?: string;
  Name?: string;
  Description?: string;
  /** The server's path, or a file of this device while the cover waits to be sent. */
  ImagePath?: string;
  QrCodePath?: string;
  /** 0 for none. */
  PlanId?: number;
  Status?: number;
  MemberCount?: number;
  ShowAnswer?: boolean;
  ShowReward?: boolean;
  StartDate?: ServerDate;
  EndDate?: ServerDate;
  UserType?: number;
};

export type HubUser = User & {
  UserId: number;
  SessionId?: number;
  /** 2 educator, 3 learner. */
  UserType?: number;
  /** The `UserId` of a learner's educator. */
  FacilitatorId?: number;
};

export type HubAssessments = {
  Id: number;
  Title?: string;
  SessionId?: number;
  SessionUserId?: number;
  SessionUserType?: number;
};

// ---- Forum ----

export type ForumUserInfo = {
  id?: string;
  userName?: string;
  firstName?: string;
  middleName?: string;
  lastName?: string;
  email?: string;
  avatar?: string;
  createDate?: string;
  lastLoginDate?: string;
  roles?: { roleName?: string }[];
  numberOfPosts?: number;
  numberOfTopics?: number;
  suspensionEndTime?: string;
};

export type ForumTopic = {
  id: string;
  name?: string;
  createDate?: string;
  editDate?: string;
  startDate?: string;
  endDate?: string;
  user?: ForumUserInfo;
  /** Those invited to a private topic. */
  users?: ForumUserInfo[];
  /** The slug is "Topics", "PrivateTopics" or "Announcements". */
  category?: { name?: string; slug?: string };
  tags?: { tag: string }[];
  accountId?: string | number;
  views?: number;
  /** The opening post included. */
  numberOfPosts?: number;
  post_Id?: string;
  topicImage?: string;
  /** A picture that was just chosen on this device. */
  localTopicImage?: string;
};

export type ForumPostFile = {
  id?: string;
  filename?: string;
  /** Of a file picked on this device: */
  uri?: string;
  path?: string;
  name?: string;
  fileType?: string;
};
