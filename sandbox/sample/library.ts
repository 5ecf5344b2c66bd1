import type { Folder, Le, SessionResult } from '../../App/storage/records.ts';
import * as le from './lessons.ts';
import { FIRST_LESSON_ID, LESSON_COUNT } from './manyLessons.ts';
import {
  AMIRA_ID,
  CLARA_ID,
  DANIEL_ID,
  guidFor,
  LENA_ID,
  MATEO_ID,
  NOAH_ID,
  qrCodePath,
  SCHOOL_ACCOUNT_ID,
} from './people.ts';

const DAY = 86_400_000;
/** The date that is `days` days from now, in the format of the services. */
export const dateInDays = (days: number) =>
  new Date(Date.now() + days * DAY).toISOString().replace(/\.\d+Z$/, '+00:00');

/** `UserType` of a hub's members. The owner is an educator, too. */
export const OWNER = 1;
export const CO_EDUCATOR = 2;
export const LEARNER = 3;

export type HubMember = {
  Id: number;
  UserId: number;
  UserType: number;
  /** Only for learners: user id of the educator who marks the learner's work. */
  FacilitatorId?: number;
  /** False if the owner was removed from the hub's educators, but still owns the hub. */
  isTeaching?: false;
};
export type HubLesson = {
  /** Id of the link between hub and lesson, not of the lesson itself. */
  Id: number;
  LeId: number;
  ReleaseDate?: string;
  DeadlineDate?: string;
  IsAllowedLateSubmission: boolean;
};
export type HubRecord = {
  Id: number;
  ExtId: string;
  Name: string;
  Description: string;
  ImagePath: string;
  AccountId: number;
  Status: number;
  ShowAnswer: boolean;
  ShowReward: boolean;
  StartDate: string;
  EndDate: string;
  PlanId: number;
  QrCodePath: string;
  members: HubMember[];
  lessons: HubLesson[];
  assessments: number[];
};

export const MAPLE_HUB_ID = 12;
export const CLUB_HUB_ID = 15;
const WEATHER_HUB_ID = 16;

const createHub = (
  Id: number,
  Name: string,
  Description: string,
  members: HubMember[],
  lessons: HubLesson[],
  assessments: number[] = [],
): HubRecord => ({
  Id,
  ExtId: guidFor(`hub ${Id}`),
  Name,
  Description,
  ImagePath: 'hub/hills.png',
  AccountId: SCHOOL_ACCOUNT_ID,
  Status: 2,
  ShowAnswer: true,
  ShowReward: false,
  StartDate: dateInDays(-30),
  EndDate: dateInDays(120),
  PlanId: 0,
  QrCodePath: qrCodePath(`hub ${Id}`),
  members,
  lessons,
  assessments,
});

export const hubs = (): HubRecord[] => [
  createHub(
    MAPLE_HUB_ID,
    'Year 5 Maple',
    'Our class. Everything we do together is here.',
    [
      { Id: 121, UserId: AMIRA_ID, UserType: OWNER },
      { Id: 122, UserId: MATEO_ID, UserType: LEARNER, FacilitatorId: AMIRA_ID },
      { Id: 123, UserId: DANIEL_ID, UserType: LEARNER, FacilitatorId: AMIRA_ID },
      { Id: 124, UserId: LENA_ID, UserType: LEARNER, FacilitatorId: AMIRA_ID },
      { Id: 125, UserId: NOAH_ID, UserType: CO_EDUCATOR },
    ],
    [
      {
        Id: 1201,
        LeId: le.GARDEN_LESSON_ID,
        DeadlineDate: dateInDays(12),
        IsAllowedLateSubmission: false,
      },
      {
        Id: 1202,
        LeId: le.WATER_LESSON_ID,
        DeadlineDate: dateInDays(5),
        IsAllowedLateSubmission: true,
      },
      { Id: 1203, LeId: le.SPACE_LESSON_ID, IsAllowedLateSubmission: false },
      {
        Id: 1204,
        LeId: le.FRACTIONS_LESSON_ID,
        DeadlineDate: dateInDays(-2),
        IsAllowedLateSubmission: false,
      },
      { Id: 1205, LeId: le.LETTER_LESSON_ID, IsAllowedLateSubmission: true },
    ],
    [1],
  ),
  createHub(
    CLUB_HUB_ID,
    'Garden Club',
    'Tuesdays after school, in any weather.',
    [
      { Id: 151, UserId: CLARA_ID, UserType: OWNER },
      { Id: 152, UserId: AMIRA_ID, UserType: CO_EDUCATOR },
      { Id: 153, UserId: MATEO_ID, UserType: LEARNER, FacilitatorId: AMIRA_ID },
    ],
    [
      {
        Id: 1501,
        LeId: le.BEES_LESSON_ID,
        DeadlineDate: dateInDays(20),
        IsAllowedLateSubmission: true,
      },
    ],
  ),
  createHub(
    WEATHER_HUB_ID,
    'Weather Watch',
    'We look up, whatever comes down.',
    [
      { Id: 161, UserId: CLARA_ID, UserType: OWNER },
      { Id: 162, UserId: MATEO_ID, UserType: LEARNER, FacilitatorId: CLARA_ID },
    ],
    [
      { Id: 1601, LeId: le.RAIN_LESSON_ID, IsAllowedLateSubmission: true },
      { Id: 1602, LeId: le.CLOUDS_LESSON_ID, IsAllowedLateSubmission: true },
    ],
  ),
];

/** A role's own copy of a lesson, outside of any hub. Answers in this copy are stored only on the device. */
export type OwnLesson = { role: string; LeId: number };

const mateosRoleKey = guidFor(`mateo ${SCHOOL_ACCOUNT_ID} Learner`);
const amirasRoleKey = guidFor(`amira ${SCHOOL_ACCOUNT_ID} Educator`);
const clarasRoleKey = guidFor(`clara ${SCHOOL_ACCOUNT_ID} Administrator`);

export const ownLessons = (): OwnLesson[] => [
  ...[le.BRIDGES_LESSON_ID, le.RHYTHM_LESSON_ID, le.SEED_LESSON_ID].map((LeId) => ({
    role: mateosRoleKey,
    LeId,
  })),
  ...[le.GARDEN_LESSON_ID, le.WATER_LESSON_ID, le.MUSEUM_LESSON_ID, le.BRIDGES_LESSON_ID].map(
    (LeId) => ({
      role: amirasRoleKey,
      LeId,
    }),
  ),
  ...Array.from({ length: LESSON_COUNT }, (_, index) => ({
    role: clarasRoleKey,
    LeId: FIRST_LESSON_ID + index,
  })),
];

export type FolderRecord = Omit<Folder, 'Folders' | 'LEs'> & {
  role: string;
  lessons: { LeId: number; SessionId: number }[];
};

const createFolder = (
  Id: number,
  role: string,
  UserId: number,
  Title: string,
  lessons: FolderRecord['lessons'] = [],
  ParentId = 0,
): FolderRecord => ({
  Id,
  role,
  Title,
  ParentId,
  UserId,
  AccountId: SCHOOL_ACCOUNT_ID,
  SchoolId: 4,
  Updated: dateInDays(-9),
  Type: 0,
  lessons,
});

export const folders = (): FolderRecord[] => [
  createFolder(1, mateosRoleKey, MATEO_ID, 'Science', [{ LeId: le.SEED_LESSON_ID, SessionId: 0 }]),
  createFolder(2, mateosRoleKey, MATEO_ID, 'Music', [{ LeId: le.RHYTHM_LESSON_ID, SessionId: 0 }]),
  createFolder(3, mateosRoleKey, MATEO_ID, 'Holiday'),
  createFolder(4, mateosRoleKey, MATEO_ID, 'Experiments', [], 1),
  createFolder(5, amirasRoleKey, AMIRA_ID, 'Next term', [
    { LeId: le.MUSEUM_LESSON_ID, SessionId: 0 },
  ]),
  createFolder(6, amirasRoleKey, AMIRA_ID, 'City Walks'),
];

/**
 * A learner's answer in a hub. `comment` is written by the educator, or created by the server for a multiple-choice
 * question.
 */
export type AnswerRecord = SessionResult & {
  /** Id of the learner's membership in the hub (`HubMember.Id`), not the user id. */
  SUID: number;
  SessionId: number;
  LeId: number;
  comment?: { Comment: string; Result: number; IsSystemComment: boolean };
};
export type TimerRecord = {
  SUID: number;
  SessionId: number;
  LeId: number;
  /** 0 if the timer is for the whole lesson. */
  QuestionId: number;
  StartTime: string;
  EndTime: string;
};

/** Returns the id of the question that begins with this text; 0 if the lesson has no such question. */
const findQuestionId = (LeId: number, questionStart: string) =>
  le.lessons
    .get(LeId)
    ?.Sitemaps?.flatMap((map) => map.Points ?? [])
    .flatMap((point) => point.Phases ?? [])
    .flatMap((phase) => phase.Steps ?? [])
    .find((step) => step.Question?.startsWith(questionStart))?.Id ?? 0;

/** The fields of a lesson that each role has for itself. The keys have the format "role key-lesson id-hub id". */
export const lessonFieldsByRole = (): Record<string, Partial<Le>> => ({
  [`${mateosRoleKey}-${le.BEES_LESSON_ID}-${CLUB_HUB_ID}`]: {
    ShowReward: true,
    Reward: '4',
    EducatorComment: 'You watched the hive for a whole hour, Mateo. Scientists do just that!',
    CommentedBy: 'Amira Haddad',
    EducatorProfileImagePath: 'user/amira.png',
  },
});

const createAnswer = (
  SRID: number,
  LeId: number,
  questionStart: string,
  SessionResultAnswer: string,
  Points = 0,
  comment?: AnswerRecord['comment'],
): AnswerRecord => ({
  SRID,
  SUID: 122,
  SessionId: MAPLE_HUB_ID,
  LeId,
  QuestionId: findQuestionId(LeId, questionStart),
  SessionResultAnswer,
  AnsweredDate: dateInDays(-3),
  CommentedDate: comment ? dateInDays(-1) : '',
  Points,
  MaxPoints: questionStart.startsWith('Find a plant') ? 10 : 5,
  LitstOfEquations: [],
  SessionAttachment: [],
  SessionAttachmentTeacher: [],
  ...(comment ? { comment } : {}),
});

export const answers = (): AnswerRecord[] => [
  createAnswer(
    1,
    le.GARDEN_LESSON_ID,
    'Write down',
    'Wet stones. A magpie. Somebody baked something!',
    5,
    {
      Comment: 'You noticed the bakery before the plants. That is a good nose!',
      Result: 1,
      IsSystemComment: false,
    },
  ),
  createAnswer(
    2,
    le.GARDEN_LESSON_ID,
    'Find a plant',
    'The fern behind our house grows under the big oak. Its leaves are very wide and dark green.',
    6,
    {
      Comment: 'Lovely, Mateo! Look at the leaves once more: why are they so wide?',
      Result: 0,
      IsSystemComment: false,
    },
  ),
  createAnswer(3, le.WATER_LESSON_ID, 'Where at home', 'Above the kettle.'),
  // All questions of this lesson are answered, so the app asks Mateo for a review.
  ...[
    createAnswer(4, le.RAIN_LESSON_ID, 'Where did the rain', 'On the tent. I could not sleep.', 5),
    createAnswer(5, le.RAIN_LESSON_ID, 'Which of the sounds', 'The one of the umbrella.', 5),
  ].map((answer) => ({ ...answer, SUID: 162, SessionId: WEATHER_HUB_ID })),
];
