import type {
  FeatureClaim,
  GroupRole,
  HubAssessments as HubAssessmentRecord,
  Hub as HubRecord,
  HubUser as HubUserRecord,
  UserProfile as ProfileRecord,
  User as UserRecord,
} from '../records';
import { createFieldGetter, fullName, type Maybe, toAssetUrl, toFileUrl } from './fields';

const profileField = createFieldGetter<ProfileRecord>();

/** Getters for the signed-in user. */
export const UserProfile = {
  getId: profileField('Id'),
  getFirstName: profileField('FirstName'),
  getLastName: profileField('LastName'),
  getEmail: profileField('Email', ''),
  getImagePath: (record: Maybe<{ ProfileImagePath?: string | null }>) =>
    toAssetUrl(record?.ProfileImagePath) ?? '',
  getQrCode: (record: Maybe<ProfileRecord>) => toAssetUrl(record?.QrCodePath) ?? '',
  getHeadLine: profileField('HeadLine', ''),
  getGender: profileField('Gender', ''),
  getBiography: profileField('Biography', ''),
  getState: profileField('State'),
  getAccountType: profileField('AccountType'),
  getUserRole: profileField('Roles', []),
};

const userField = createFieldGetter<UserRecord>();

/** Getters for all other users. */
export const User = {
  getId: userField('Id'),
  getFirstName: userField('FirstName'),
  getLastName: userField('LastName'),
  getFullName: fullName,
  getEmail: userField('Email'),
  getImagePath: (record: Maybe<UserRecord>) => toAssetUrl(record?.ProfileImagePath) ?? '',
};

const roleField = createFieldGetter<GroupRole>();
const hasClaim = (claims: Maybe<FeatureClaim[]>, feature: string) =>
  (claims ?? []).some((claim) => claim.FeatureName === feature && (claim.Claims ?? 0) > 0);

/** Getters for one of the user's roles, usually the current one. */
export const Account = {
  getExtId: roleField('ExtId'),
  getChildExtId: roleField('ChildExtId'),
  getChildInfo: roleField('Child'),
  getAccountName: roleField('AccountName'),
  getAccountType: roleField('AccountType'),
  getSchoolName: roleField('SchoolName'),
  getGroupName: roleField('GroupName', 'Guest'),
  getColorCode: roleField('ColorCode'),
  /**
   * Whether the role has any permission for the feature. To find out which ones, use `getFeatureClaims` of the user
   * slice.
   */
  getHasFeature: (record: Maybe<GroupRole>, feature: string) =>
    hasClaim(record?.GroupClaims, feature) || hasClaim(record?.UserClaims, feature),
};

/** All fields are optional because the open hub is an empty record until it is loaded. */
type PartialHub = Partial<HubRecord>;
const hubField = createFieldGetter<PartialHub>();

export const Hub = {
  getId: hubField('Id'),
  getExtId: hubField('ExtId'),
  getName: hubField('Name'),
  getDescription: hubField('Description'),
  getStatus: hubField('Status'),
  getStartDate: hubField('StartDate'),
  getEndDate: hubField('EndDate'),
  getPlanId: hubField('PlanId'),
  getMemberCount: hubField('MemberCount'),
  getUserType: hubField('UserType'),
  getShowAnswer: hubField('ShowAnswer'),
  getShowReward: hubField('ShowReward'),
  getCoverImage: ({ ImagePath: path }: PartialHub) =>
    !path || path.startsWith('hub/') ? toAssetUrl(path) : toFileUrl(path),
  getQrCodePath: (record: PartialHub) => toAssetUrl(record.QrCodePath) ?? '',
};

const memberField = createFieldGetter<HubUserRecord>();

export const HubUser = {
  getUserId: memberField('UserId'),
  /** Id of the membership in the hub, not of the user. */
  getSessionUserId: memberField('Id'),
  getSessionId: memberField('SessionId'),
  getFacilitatorId: memberField('FacilitatorId'),
  getFirstName: memberField('FirstName'),
  getLastName: memberField('LastName'),
  getFullName: fullName,
  getEmail: memberField('Email'),
  getProfilePicture: (record: Partial<HubUserRecord>) => toAssetUrl(record.ProfileImagePath) ?? '',
};

const assessmentField = createFieldGetter<HubAssessmentRecord>();

export const HubAssessments = {
  getId: assessmentField('Id'),
  getTitle: assessmentField('Title'),
  getSessionId: assessmentField('SessionId'),
  getSessionUserId: assessmentField('SessionUserId'),
  getSessionUserType: assessmentField('SessionUserType'),
};
