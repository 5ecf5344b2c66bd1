import { expect, test } from 'vitest';
import type { AccountEntry, ChildEntry } from '../../services/accountRecords';
import { permissionFlagsOf, rolesOf, type SelectedChild, selectRole } from './Roles';

/** An account in which the user has the roles `roleNames`. The key of a role is e.g. "Parent-1". */
const account = (id: number, roleNames: string[], activeRole?: string): AccountEntry => ({
  AccountId: id,
  Account: { FirstName: 'Ann', LastName: 'Lee' },
  Groups: roleNames.map((Name) => ({
    Name,
    ExtId: `${Name}-${id}`,
    IsLastActive: Name === activeRole,
  })),
});
const child = (ExtId: string): ChildEntry => ({
  ExtId,
  ChildFirstName: ExtId,
  ChildLastName: 'Lee',
  SchoolName: 'North',
});
const children = [child('bo'), child('cy')];

type ExpectedRoles = { roleKey: string; childKey: string | null; currentRoles: string[] };

test.each<[string, AccountEntry[], ChildEntry[], SelectedChild | undefined, ExpectedRoles]>([
  [
    'the role of the active group is the current role',
    [account(1, ['A']), account(2, ['B'], 'B')],
    [],
    undefined,
    { roleKey: 'B-2', childKey: null, currentRoles: ['B'] },
  ],
  [
    'without an active group, no role is current',
    [account(1, ['A'])],
    [],
    undefined,
    { roleKey: '', childKey: null, currentRoles: [] },
  ],
  [
    'for a parent, the first child is selected by default',
    [account(1, ['Parent', 'Educator'], 'Parent')],
    children,
    undefined,
    { roleKey: 'Parent-1', childKey: 'bo', currentRoles: ['bo'] },
  ],
  [
    'the child that a parent has selected last stays selected',
    [account(1, ['Parent', 'Educator'], 'Parent')],
    children,
    'cy',
    { roleKey: 'Parent-1', childKey: 'cy', currentRoles: ['cy'] },
  ],
  [
    'if the selected child no longer exists, the first child is selected',
    [account(1, ['Parent', 'Educator'], 'Parent')],
    children,
    'di',
    { roleKey: 'Parent-1', childKey: 'bo', currentRoles: ['bo'] },
  ],
  [
    "if the parent role is not the user's first role, the first child is still selected",
    [account(1, ['Educator', 'Parent'], 'Parent')],
    children,
    undefined,
    { roleKey: 'Parent-1', childKey: 'bo', currentRoles: ['bo'] },
  ],
  [
    'if a learner has children, the learner role stays the current role',
    [account(1, ['Learner'], 'Learner')],
    children,
    0,
    { roleKey: 'Learner-1', childKey: 'bo', currentRoles: ['Learner'] },
  ],
  [
    'while the educator role is the current role, the selected child is ignored',
    [account(1, ['Parent', 'Educator'], 'Educator')],
    children,
    'cy',
    { roleKey: 'Educator-1', childKey: 'bo', currentRoles: ['Educator'] },
  ],
])('roles of a profile: %s', (_, Accounts, Children, selectedChild, expected) => {
  const { roles, currentGrpExtId, currentGrpChildExtId } = rolesOf(
    { Profile: { Id: 1, Email: 'ann@example.com' }, Accounts, Children },
    selectedChild,
  );
  const current = roles.filter((role) => role.IsLastActive);
  expect({
    roleKey: currentGrpExtId,
    childKey: currentGrpChildExtId,
    currentRoles: current.map((role) => role.ChildExtId ?? role.GroupName),
  }).toEqual(expected);
});

test('after the user has switched to another role while offline, exactly one role is current', () => {
  const Profile = { Id: 1, Email: 'ann@example.com' };
  const { roles } = rolesOf({
    Profile,
    Accounts: [account(1, ['Parent', 'Educator'], 'Parent')],
    Children: children,
  });
  expect(roles.map((role) => role.ChildExtId ?? role.GroupName)).toEqual(['Educator', 'bo', 'cy']);
  const currentRolesOf = (newRoles: ReturnType<typeof selectRole>) =>
    newRoles.roles
      .filter((role) => role.IsLastActive)
      .map((role) => role.ChildExtId ?? role.GroupName);
  const rolesOfChild = selectRole(roles, 'Parent-1', 'cy');
  expect(currentRolesOf(rolesOfChild)).toEqual(['cy']);
  expect(currentRolesOf(selectRole(rolesOfChild.roles, 'Educator-1'))).toEqual(['Educator']);
  expect(currentRolesOf(selectRole(rolesOfChild.roles, 'Parent-1'))).toEqual(['bo']);
});

test('a role has the permissions of its group and of its user, except those that are denied', () => {
  const role = {
    ExtId: 'a',
    GroupClaims: [{ FeatureName: 'Itinerary', Claims: 7, DeniedClaims: 2 }],
    UserClaims: [{ FeatureName: 'Itinerary', Claims: 8 }],
  };
  // Each permission is one bit. The group has 7 without 2, which is 5, and the user has 8. Together, this is 13.
  expect(permissionFlagsOf(role, 'Itinerary')).toBe(13);
  expect(permissionFlagsOf({ ...role, GroupClaims: undefined }, 'Itinerary')).toBe(8);
  expect(permissionFlagsOf(role, 'Hubs')).toBe(0);
});
