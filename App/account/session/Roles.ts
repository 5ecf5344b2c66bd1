import type {
  AccountEntry,
  AccountRole,
  ChildEntry,
  ProfileReply,
} from '../../services/accountRecords';
import { Accessors } from '../../storage/Accessors';
import type { FeatureClaim, GroupRole } from '../../storage/records';

const { getFullName } = Accessors.User;

export type Roles = {
  roles: GroupRole[];
  currentGrpExtId: string | null;
  currentGrpChildExtId: string | null;
};

/** `ExtId` of the child that a parent has selected; 0 if the selected role has no child; null if unknown. */
export type SelectedChild = string | 0 | null;

const toRole = (entry: AccountEntry, group: AccountRole): GroupRole => ({
  AccountName: entry.Account?.CompanyName || getFullName(entry.Account),
  AccountType: entry.Account?.AccountType,
  SchoolName: entry.School?.Name ?? '',
  SchoolId: entry.SchoolId,
  GroupName: group.Name,
  ASUId: group.ASUId,
  ExtId: group.ExtId,
  AccountId: entry.AccountId,
  ColorCode: group.ColorCode,
  GroupClaims: group.GroupClaims,
  UserClaims: group.UserClaims,
  IsLastActive: !!group.IsLastActive,
  OfflineChat: entry.OfflineChat,
});

const BASIC_ACCOUNT_TYPE = 3;
const PARENT_GROUP_NAME = 'Parent';

/** Name of the school in which the user has the role. Without a school, the name of the account or "Basic Account". */
export const schoolOrAccountOf = ({ SchoolName, AccountType, AccountName }: GroupRole) =>
  SchoolName || (AccountType === BASIC_ACCOUNT_TYPE ? 'Basic Account' : AccountName);

const toChildRole = (parent: GroupRole, entry: ChildEntry): GroupRole => ({
  ...parent,
  SchoolName: [
    getFullName({ FirstName: entry.ChildFirstName, LastName: entry.ChildLastName }),
    entry.SchoolName,
  ]
    .filter(Boolean)
    .join(' - '),
  SchoolId: entry.SchoolId,
  GroupName: PARENT_GROUP_NAME,
  ChildExtId: entry.ExtId,
  AccountId: entry.ChildAccountId,
  Child: { firstName: entry.ChildFirstName, lastName: entry.ChildLastName },
});

const isForChild = (role: GroupRole) => !!role.ChildExtId;

/**
 * Returns the roles with `currentRole` marked as the current role, and the keys of the role and of the child that are
 * sent with requests to the server.
 */
const withCurrentRole = (currentRole: GroupRole | undefined, roles: GroupRole[]): Roles => ({
  roles: roles.map((role) => ({ ...role, IsLastActive: role === currentRole })),
  currentGrpExtId: currentRole?.ExtId ?? '',
  // Requests of the forum always need the key of a child. If the current role has no child, use the user's first one.
  currentGrpChildExtId: currentRole?.ChildExtId ?? roles.find(isForChild)?.ChildExtId ?? null,
});

/** Returns the user's roles from a profile reply. `selectedChild` is the child that a parent has selected last. */
export function rolesOf(
  { Accounts, Children }: ProfileReply,
  selectedChild?: SelectedChild,
): Roles {
  const ownRoles = (Accounts ?? []).flatMap((entry) =>
    (entry.Groups ?? []).map((group) => toRole(entry, group)),
  );
  const parentRole =
    ownRoles.find(({ GroupName }) => GroupName === PARENT_GROUP_NAME) ?? ownRoles[0];
  const childRoles = parentRole
    ? (Children ?? []).map((entry) => toChildRole(parentRole, entry))
    : [];
  const activeRole = parentRole?.IsLastActive
    ? parentRole
    : ownRoles.findLast((role) => role.IsLastActive);
  const selectedChildRole = childRoles.find((role) => role.ChildExtId === selectedChild);
  if (parentRole?.GroupName !== PARENT_GROUP_NAME || !childRoles[0]) {
    return withCurrentRole((activeRole === parentRole && selectedChildRole) || activeRole, [
      ...ownRoles,
      ...childRoles,
    ]);
  }
  // A parent always has a selected child: the first child, until the parent selects another.
  const otherRoles = ownRoles.filter((role) => role !== parentRole);
  return withCurrentRole(
    activeRole === parentRole ? (selectedChildRole ?? childRoles[0]) : activeRole,
    [...otherRoles, ...childRoles],
  );
}

/** Makes another role the current one without the server. Used when the server can't be reached. */
export function selectRole(roles: GroupRole[], extId: string, childExtId?: SelectedChild): Roles {
  const matchingRoles = roles.filter((role) => role.ExtId === extId);
  const child = matchingRoles.find((role) => isForChild(role) && role.ChildExtId === childExtId);
  return withCurrentRole(
    child ?? matchingRoles.find((role) => !isForChild(role)) ?? matchingRoles[0],
    roles,
  );
}

/**
 * Returns the role's permissions for a feature as bit flags: all that are granted to the group or to the user, except
 * those that are denied to the group or to the user.
 */
export function permissionFlagsOf(role: GroupRole | undefined, featureName: string): number {
  const findClaim = (claims?: FeatureClaim[]) =>
    claims?.find((claim) => claim.FeatureName === featureName);
  const groupClaim = findClaim(role?.GroupClaims);
  const userClaim = findClaim(role?.UserClaims);
  const granted = (groupClaim?.Claims ?? 0) | (userClaim?.Claims ?? 0);
  return granted & ~((groupClaim?.DeniedClaims ?? 0) | (userClaim?.DeniedClaims ?? 0));
}
