import type {
  FeatureClaim,
  GroupRole,
  HubAssessments as HubAssessmentRecord,
  Hub as HubRecord,
  HubUser as HubUserRecord,
  UserProfile as ProfileRecord,
  User as UserRecord,
} from '../records';
import { assetAddress, createFieldGetter, fileAddress, fullName, type Maybe } from './fields';

const profile = createFieldGetter<ProfileRecord>();

/** The signed-in user. */
export const UserProfile = {
  getId: profile('Id'),
  getFirstName: profile('FirstName'),
  getLastName: profile('LastName'),
  getEmail: profile('Email', ''),
  getImagePath: (record: Maybe<{ ProfileImagePath?: string | null }>) =>
    assetAddress(record?.ProfileImagePath) ?? '',
  getQrCode: (record: Maybe<ProfileRecord>) => assetAddress(record?.QrCodePath) ?? '',
  getHeadLine: profile('HeadLine', ''),
  getGender: profile('Gender', ''),
  getBiography: profile('Biography', ''),
  getState: profile('State'),
  getAccountType: profile('AccountType'),
  getUserRole: profile('Roles', []),
};

const user = createFieldGetter<UserRecord>();

/** Any other user. */
export const User = {
  getId: user('Id'),
  getFirstName: user('FirstName'),
  getLastName: user('LastName'),
  getFullName: fullName,
  getEmail: user('Email'),
  getImagePath: (record: Maybe<UserRecord>) => assetAddress(record?.ProfileImagePath) ?? '',
};

const role = createFieldGetter<GroupRole>();
const hasClaim = (claims: Maybe<FeatureClaim[]>, feature: string) =>
  (claims ?? []).some((claim) => claim.FeatureName === feature && (claim.Claims ?? 0) > 0);

/** One of the user's roles, usually the current one. */
export const Account = {
  getExtId: role('ExtId'),
  getChildExtId: role('ChildExtId'),
  getChildInfo: role('Child'),
  getAccountName: role('AccountName'),
  getAccountType: role('AccountType'),
  getSchoolName: role('SchoolName'),
  getGroupName: role('GroupName', 'Guest'),
  getColorCode: role('ColorCode'),
  /** Whether the role has any permission for the feature. `getFeatureClaims` in the user slice tells which ones. */
  getHasFeature: (record: Maybe<GroupRole>, feature: string) =>
    hasClaim(record?.GroupClaims, feature) || hasClaim(record?.UserClaims, feature),
};

/** All fields are optional because the open hub is an empty record until it is loaded. */
type PartialHub = Partial<HubRecord>;
const hub = createFieldGetter<PartialHub>();

export const Hub = {
  getId: hub('Id'),
  getExtId: hub('ExtId'),
  getName: hub('Name'),
  getDescription: hub('Description'),
  getStatus: hub('Status'),
  getStartDate: hub('StartDate'),
  getEndDate: hub('EndDate'),
  getPlanId: hub('PlanId'),
  getMemberCount: hub('MemberCount'),
  getUserType: hub('UserType'),
  getShowAnswer: hub('ShowAnswer'),
  getShowReward: hub('ShowReward'),
  getCoverImage: ({ ImagePath: path }: PartialHub) =>
    !path || path.startsWith('hub/') ? assetAddress(path) : fileAddress(path),
  getQrCodePath: (record: PartialHub) => assetAddress(record.QrCodePath) ?? '',
};

const member = createFieldGetter<HubUserRecord>();

export const HubUser = {
  getUserId: member('UserId'),
  /** Id of the membership in the hub, not of the user. */
  getSessionUserId: member('Id'),
  getSessionId: member('SessionId'),
  getFacilitatorId: member('FacilitatorId'),
  getFirstName: member('FirstName'),
  getLastName: member('LastName'),
  getFullName: fullName,
  getEmail: member('Email'),
  getProfilePicture: (record: Partial<HubUserRecord>) =>
    assetAddress(record.ProfileImagePath) ?? '',
};

const assessment = createFieldGetter<HubAssessmentRecord>();

export const HubAssessments = {
  getId: assessment('Id'),
  getTitle: assessment('Title'),
  getSessionId: assessment('SessionId'),
  getSessionUserId: assessment('SessionUserId'),
  getSessionUserType: assessment('SessionUserType'),
};
