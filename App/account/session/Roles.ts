import type { AccountEntry, AccountGroup, ProfileReply } from '../../services/accountRecords';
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

/** Where somebody has the role: a school, or else an account. */
export const placeOf = ({ SchoolName, AccountType, AccountName }: GroupRole) =>
  SchoolName || (AccountType === BASIC_ACCOUNT ? 'Basic Account' : AccountName);

/** The roles as a profile reply tells them; earlier ones play no part. */
export function rolesOf({ Accounts, Children }: ProfileReply, chosen?: ChosenChild): Roles {
  const entries = Accounts ?? [];
  const children = Children ?? [];
  const ordinary = entries.flatMap((entry) =>
    (entry.Groups ?? []).map((group) => roleOf(entry, group)),
  );
  const first = entries[0];
  const parentGroup = first?.Groups?.[0];
  const lastActive = ordinary.findLast((role) => role.IsLastActive);
  const currentGrpExtId = lastActive?.ExtId ?? '';
  if (!first || !parentGroup || !children.length) {
    return { roles: ordinary, currentGrpExtId, currentGrpChildExtId: null };
  }

  // A remembered child counts only while the parent group is the active one: else the role shown would not be the
  // role whose key is sent.
  const child = parentGroup.IsLastActive ? chosen || null : null;
  const roles = [
    ...ordinary,
    ...children.map((entry) => ({
      ...roleOf(first, parentGroup),
      SchoolName: [
        getFullName({ FirstName: entry.ChildFirstName, LastName: entry.ChildLastName }),
        entry.SchoolName,
      ]
        .filter(Boolean)
        .join(' - '),
      SchoolId: entry.SchoolId,
      GroupName: 'Parent',
      ChildExtId: entry.ExtId,
      AccountId: entry.ChildAccountId,
      IsLastActive: false,
      Child: { firstName: entry.ChildFirstName, lastName: entry.ChildLastName },
    })),
  ];
  const known = children.some((entry) => entry.ExtId === child);
  return {
    roles: child
      ? roles.map((role) => ({ ...role, IsLastActive: role.ChildExtId === child }))
      : roles,
    currentGrpExtId: parentGroup.IsLastActive ? parentGroup.ExtId : currentGrpExtId,
    currentGrpChildExtId: child ? (known ? child : '') : (children[0]?.ExtId ?? null),
  };
}

/** The switch that a device makes by itself while it is offline. */
export function withRole(list: GroupRole[], extId: string, childExtId?: ChosenChild): Roles {
  const isChosenChild = (role: GroupRole) => !!role.ChildExtId && role.ChildExtId === childExtId;
  const forChild = list.some(isChosenChild);
  return {
    roles: list.map((role) => ({
      ...role,
      IsLastActive: forChild ? isChosenChild(role) : !role.ChildExtId && role.ExtId === extId,
    })),
    currentGrpExtId: extId,
    currentGrpChildExtId: childExtId || null,
  };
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
