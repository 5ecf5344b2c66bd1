/*
 * Builds the sample users of the sandbox with their accounts, roles and profiles. `people` passes
 * roles from `createRole` through an account into `createUser`, which fills in whatever the sample
 * doesn't state. Role keys are hashes of readable text, so library.ts and plans.ts can compute the
 * same key again without looking up the user. The numeric user ids are shared in the same way, as
 * exported constants.
 */
import { createHash } from 'node:crypto';

/**
 * `createUser` gives this password to each user whose overrides don't contain another one.
 */
export const PASSWORD = 'maple-tree';

/**
 * `Claims` is a bit mask of rights, so 15 grants all four rights and 0 grants none.
 */
export type Claim = { FeatureName: string; Claims: number; DeniedClaims: number };
/** One role of a user. `ExtId` is the role key, which requests send as `X-Tiro-Account`. */
export type UserGroup = {
  Name: string;
  /**
   * Derived from the account alone (account 20 gives 200), so roles in the same account share this
   * number. Use `ExtId` to tell roles apart.
   */
  ASUId: number;
  ExtId: string;
  ColorCode: string;
  GroupClaims: Claim[];
  UserClaims: Claim[];
  /**
   * Each sample user starts with one active role. Mateo's second role is created with false for
   * this reason.
   */
  IsLastActive: boolean;
};
export type UserAccount = {
  AccountId: number;
  SchoolId: number;
  /**
   * Null if the account doesn't belong to a school, as in Mateo's second account, where `SchoolId`
   * is 0.
   */
  School: { Name: string } | null;
  Account: { CompanyName: string; FirstName: string; LastName: string; AccountType: number };
  OfflineChat: boolean;
  Groups: UserGroup[];
};
export type Child = {
  ExtId: string;
  ChildFirstName: string;
  ChildLastName: string;
  SchoolName: string;
  SchoolId: number;
  ChildAccountId: number;
};
export type InvitedUser = {
  ChildId: number;
  Email: string;
  FirstName: string;
  LastName: string;
  ProfileImagePath?: string;
  Status: number;
};
export type User = {
  password: string;
  /**
   * Who still has to open the link in the confirmation e-mail: the user ('email') or a parent. Until then, the user
   * can't sign in. If undefined, the user can sign in.
   */
  awaitsConfirmationBy?: 'email' | 'parent';
  /**
   * Set together with `awaitsConfirmationBy: 'parent'`, as for Lena.
   */
  parentEmail?: string;
  Profile: {
    Id: number;
    Email: string;
    /**
     * Independent of `awaitsConfirmationBy`: `createUser` sets true by default, so a sample user
     * who still has to be confirmed needs both fields in the overrides.
     */
    EmailConfirmed: boolean;
    JoinedDate: string;
    FirstName: string;
    LastName: string;
    AccountType: number;
    State: string;
    ProfileImagePath: string;
    HeadLine: string;
    Gender: string;
    Biography: string;
    /**
     * Names of the roles in all accounts, in the order of the accounts. Mateo has "Learner" and
     * "Educator".
     */
    Roles: string[];
    QrCodePath: string;
  };
  Accounts: UserAccount[];
  Children: Child[];
  members: InvitedUser[];
};

/** Returns a GUID that depends only on `name`, so that ids are the same after each restart. */
export const guidFor = (name: string) =>
  createHash('sha256')
    .update(name)
    .digest('hex')
    .replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*/, '$1-$2-$3-$4-$5');

/** Returns the path of the QR code for a text. The sandbox creates the image when the app requests this path. */
export const qrCodePath = (text: string) => `codes/${encodeURIComponent(text)}`;

const ALL_RIGHTS = 15; // one bit each for view, create, update and delete
const VIEW_RIGHT = 1;
const TEACHER_ROLES = ['Administrator', 'Educator'];
const roleColors: Record<string, string> = {
  Educator: '#1E7B2E',
  Administrator: '#8A5200',
  Parent: '#7B3FA0',
  Learner: '#007CCF',
};

/**
 * `owner` is only text for the hash: the lower-case first name for the main users, the full name
 * for the further learners. The same owner, account and role name give the same key each time.
 * Roles other than Administrator and Educator get the Hubs feature with no rights, and a name
 * without an entry in `roleColors` gets the fallback colour.
 */
export function createRole(owner: string, account: number, Name: string, IsLastActive = true) {
  const role: UserGroup = {
    Name,
    ASUId: account * 10,
    ExtId: guidFor(`${owner} ${account} ${Name}`),
    ColorCode: roleColors[Name] ?? '#004496',
    GroupClaims: [
      { FeatureName: 'Itinerary', Claims: ALL_RIGHTS, DeniedClaims: 0 },
      {
        FeatureName: 'Hubs',
        Claims: TEACHER_ROLES.includes(Name) ? ALL_RIGHTS : 0,
        DeniedClaims: 0,
      },
      { FeatureName: 'WirisEquations', Claims: VIEW_RIGHT, DeniedClaims: 0 },
    ],
    UserClaims: [],
    IsLastActive,
  };
  return role;
}

/**
 * Also part of the hashed text of the role keys, here and in library.ts and plans.ts. Use the
 * constant everywhere, or the keys no longer match.
 */
export const SCHOOL_ACCOUNT_ID = 20;
/** `AccountType` is 1 for the staff of a school, 2 for parents and learners (and 3 for free accounts). */
const createSchoolAccount = (AccountType: number, Groups: UserGroup[]): UserAccount => ({
  AccountId: SCHOOL_ACCOUNT_ID,
  SchoolId: 4,
  School: { Name: 'Maple Tree School' },
  Account: { CompanyName: 'Maple Tree School', FirstName: '', LastName: '', AccountType },
  OfflineChat: true,
  Groups,
});

export function createUser(
  Id: number,
  name: string,
  Accounts: UserAccount[],
  overrides: Partial<Omit<User, 'Profile'>> & { Profile?: Partial<User['Profile']> } = {},
): User {
  // Splits at spaces and takes the first two parts, so a third word in a name would be dropped.
  const [FirstName = '', LastName = ''] = name.split(' ');
  const lowerCaseName = FirstName.toLowerCase();
  // Read before the profile is built because the QR code depends on it: an overridden address must
  // also end up in `QrCodePath`.
  const { Email = `${lowerCaseName}@maple.example` } = overrides.Profile ?? {};
  // The order of the spreads matters. `overrides` may hold a partial `Profile`, so the full
  // profile has to come after it and merge the partial one at its own end. `Accounts` also comes
  // later, so the parameter wins over an override.
  return {
    password: PASSWORD,
    Children: [],
    members: [],
    ...overrides,
    Accounts,
    Profile: {
      Id,
      Email,
      EmailConfirmed: true,
      JoinedDate: '2025-09-01T08:00:00+00:00',
      FirstName,
      LastName,
      AccountType: Accounts[0]?.Account.AccountType ?? 3,
      State: 'Active',
      ProfileImagePath: `user/${lowerCaseName}.png`,
      HeadLine: '',
      Gender: '',
      Biography: '',
      Roles: Accounts.flatMap((account) => account.Groups.map((each) => each.Name)),
      QrCodePath: qrCodePath(Email),
      ...overrides.Profile,
    },
  };
}

/**
 * Hub members, folders and plans refer to users by these ids. `people` counts on from `NOAH_ID`
 * for users without a constant, so it has to stay the highest.
 */
export const AMIRA_ID = 1;
export const CLARA_ID = 2;
export const JONAS_ID = 3;
export const MATEO_ID = 4;
export const LENA_ID = 5;
export const DANIEL_ID = 6;
export const NOAH_ID = 7;

/** Further learners of the school, so that searches for users have more than one result. */
const otherLearners = [
  'Anton Weber',
  'Bao Tran',
  'Carla Rossi',
  'Dario Conti',
  'Élodie Martin',
  'Freya Larsen',
  'Grace Mensah',
  'Hugo Silva',
  'Isla Byrne',
  'Kofi Boateng',
  'Marek Dvorak',
  'Nadia Petrova',
  'Oscar Lindqvist',
  'Priya Nair',
  'Rosa Delgado',
  'Samir Aziz',
  'Tomas Novak',
  'Wanda Kowalska',
  'Yuki Tanaka',
  'Zara Malik',
];

/**
 * Creates new objects on each call, so changes to one result don't reach the next. Ines and Sofie
 * get ids 8 and 9, and the 20 further learners get 10 to 29 by their position in the list;
 * inserting a name there shifts the ids after it.
 */
export const people = (): User[] => [
  createUser(
    AMIRA_ID,
    'Amira Haddad',
    [createSchoolAccount(1, [createRole('amira', SCHOOL_ACCOUNT_ID, 'Educator')])],
    {
      Profile: { HeadLine: 'Science, Year 5', Biography: 'Ask me about ferns.' },
    },
  ),
  createUser(CLARA_ID, 'Clara Winter', [
    createSchoolAccount(1, [createRole('clara', SCHOOL_ACCOUNT_ID, 'Administrator')]),
  ]),
  createUser(
    JONAS_ID,
    'Jonas Berg',
    [createSchoolAccount(2, [createRole('jonas', SCHOOL_ACCOUNT_ID, 'Parent')])],
    {
      Children: ['Emil', 'Nora'].map((ChildFirstName, index) => ({
        ExtId: guidFor(`${ChildFirstName} Berg`),
        ChildFirstName,
        ChildLastName: 'Berg',
        SchoolName: 'Maple Tree School',
        SchoolId: 4,
        ChildAccountId: SCHOOL_ACCOUNT_ID + 1 + index,
      })),
    },
  ),
  createUser(MATEO_ID, 'Mateo Rivera', [
    createSchoolAccount(2, [createRole('mateo', SCHOOL_ACCOUNT_ID, 'Learner')]),
    {
      AccountId: 30,
      SchoolId: 0,
      School: null,
      Account: { CompanyName: '', FirstName: 'Garden', LastName: 'Club', AccountType: 2 },
      OfflineChat: false,
      Groups: [createRole('mateo', 30, 'Educator', false)],
    },
  ]),
  createUser(
    LENA_ID,
    'Lena Fischer',
    [createSchoolAccount(2, [createRole('lena', SCHOOL_ACCOUNT_ID, 'Learner')])],
    {
      awaitsConfirmationBy: 'parent',
      parentEmail: 'eva.fischer@maple.example',
      Profile: { EmailConfirmed: false },
    },
  ),
  createUser(DANIEL_ID, 'Daniel Osei', [
    createSchoolAccount(2, [createRole('daniel', SCHOOL_ACCOUNT_ID, 'Learner')]),
  ]),
  createUser(
    NOAH_ID,
    'Noah Klein',
    [createSchoolAccount(1, [createRole('noah', SCHOOL_ACCOUNT_ID, 'Educator')])],
    {
      Profile: { ProfileImagePath: '' },
    },
  ),
  createUser(
    NOAH_ID + 1,
    'Ines Moreau',
    [createSchoolAccount(1, [createRole('ines', SCHOOL_ACCOUNT_ID, 'Educator')])],
    {
      Profile: { ProfileImagePath: '' },
    },
  ),
  createUser(
    NOAH_ID + 2,
    'Sofie Lund',
    [createSchoolAccount(2, [createRole('sofie', SCHOOL_ACCOUNT_ID, 'Learner')])],
    {
      Profile: { ProfileImagePath: '' },
    },
  ),
  ...otherLearners.map((name, index) =>
    createUser(
      NOAH_ID + 3 + index,
      name,
      [createSchoolAccount(2, [createRole(name, SCHOOL_ACCOUNT_ID, 'Learner')])],
      {
        Profile: { ProfileImagePath: '' },
      },
    ),
  ),
];

/** Accounts to try the app with: printed when the sandbox starts. */
export const sampleAccounts = [
  ['mateo@maple.example', 'a learner with two roles'],
  ['amira@maple.example', 'an educator of a school'],
  ['clara@maple.example', 'an administrator with 250 lessons'],
  ['jonas@maple.example', 'a parent of two children'],
  ['lena@maple.example', "a learner who waits for a parent's consent"],
] as const;
