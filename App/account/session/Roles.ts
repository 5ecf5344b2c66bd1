import type {
  AccountEntry,
  AccountGroup,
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

/** The child that a parent acts for: a child's key, 0 for "none, on purpose", nothing for "not said". */
export type ChosenChild = string | 0 | null;

const roleOf = (entry: AccountEntry, group: AccountGroup): GroupRole => ({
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

const BASIC_ACCOUNT = 3;
const PARENT = 'Parent';

/** Where somebody has the role: a school, or else an account. */
export const placeOf = ({ SchoolName, AccountType, AccountName }: GroupRole) =>
  SchoolName || (AccountType === BASIC_ACCOUNT ? 'Basic Account' : AccountName);

const childRoleOf = (parent: GroupRole, entry: ChildEntry): GroupRole => ({
  ...parent,
  SchoolName: [
    getFullName({ FirstName: entry.ChildFirstName, LastName: entry.ChildLastName }),
    entry.SchoolName,
  ]
    .filter(Boolean)
    .join(' - '),
  SchoolId: entry.SchoolId,
  GroupName: PARENT,
  ChildExtId: entry.ExtId,
  AccountId: entry.ChildAccountId,
  Child: { firstName: entry.ChildFirstName, lastName: entry.ChildLastName },
});

const isForChild = (role: GroupRole) => !!role.ChildExtId;

/** One role is present, and all that is asked for is asked in it. */
const rolesWith = (present: GroupRole | undefined, roles: GroupRole[]): Roles => ({
  roles: roles.map((role) => ({ ...role, IsLastActive: role === present })),
  currentGrpExtId: present?.ExtId ?? '',
  // The forum wants to hear of a child in every role.
  currentGrpChildExtId: present?.ChildExtId ?? roles.find(isForChild)?.ChildExtId ?? null,
});

/** The roles as a profile reply tells them; earlier ones play no part. */
export function rolesOf({ Accounts, Children }: ProfileReply, chosen?: ChosenChild): Roles {
  const own = (Accounts ?? []).flatMap((entry) =>
    (entry.Groups ?? []).map((group) => roleOf(entry, group)),
  );
  const parent = own.find(({ GroupName }) => GroupName === PARENT) ?? own[0];
  const children = parent ? (Children ?? []).map((entry) => childRoleOf(parent, entry)) : [];
  const active = parent?.IsLastActive ? parent : own.findLast((role) => role.IsLastActive);
  const child = children.find((role) => role.ChildExtId === chosen);
  if (parent?.GroupName !== PARENT || !children[0]) {
    return rolesWith((active === parent && child) || active, [...own, ...children]);
  }
  // A parent always acts for a child: for the first one until another is chosen.
  const others = own.filter((role) => role !== parent);
  return rolesWith(active === parent ? (child ?? children[0]) : active, [...others, ...children]);
}

/** The switch that a device makes by itself while it is offline. */
export function withRole(list: GroupRole[], extId: string, childExtId?: ChosenChild): Roles {
  const fitting = list.filter((role) => role.ExtId === extId);
  const child = fitting.find((role) => isForChild(role) && role.ChildExtId === childExtId);
  return rolesWith(child ?? fitting.find((role) => !isForChild(role)) ?? fitting[0], list);
}

/** What the role may do with a feature, as bits: granted to its group or to the person, and denied to neither. */
export function claimsOf(role: GroupRole | undefined, featureName: string): number {
  const named = (claims?: FeatureClaim[]) =>
    claims?.find((claim) => claim.FeatureName === featureName);
  const group = named(role?.GroupClaims);
  const user = named(role?.UserClaims);
  const granted = (group?.Claims ?? 0) | (user?.Claims ?? 0);
  return granted & ~((group?.DeniedClaims ?? 0) | (user?.DeniedClaims ?? 0));
}
