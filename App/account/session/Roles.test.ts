import { expect, test } from 'vitest';
import type { AccountEntry, ChildEntry } from '../../services/accountRecords';
import { claimsOf, rolesOf, type SelectedChild, selectRole } from './Roles';

const account = (id: number, ...groups: [name: string, active: boolean][]): AccountEntry => ({
  AccountId: id,
  Account: { FirstName: 'Ann', LastName: 'Lee' },
  Groups: groups.map(([Name, IsLastActive]) => ({ Name, ExtId: `${Name}-${id}`, IsLastActive })),
});
const child = (ExtId: string): ChildEntry => ({
  ExtId,
  ChildFirstName: ExtId,
  ChildLastName: 'Lee',
  SchoolName: 'North',
});
const family = (parentActive: boolean) => [
  account(1, ['Parent', parentActive], ['Educator', !parentActive]),
];
const teacher = [account(1, ['Educator', false], ['Parent', true])];
const children = [child('bo'), child('cy')];

test.each<[string, AccountEntry[], ChildEntry[], SelectedChild | undefined, unknown[]]>([
  [
    'the last group that is marked as active is the current role',
    [account(1, ['A', false]), account(2, ['B', true])],
    [],
    undefined,
    ['B-2', null, ['B']],
  ],
  [
    'without an active group, no role is current',
    [account(1, ['A', false])],
    [],
    undefined,
    ['', null, []],
  ],
  [
    'a parent gets the first child by default',
    family(true),
    children,
    undefined,
    ['Parent-1', 'bo', ['bo']],
  ],
  [
    'a parent keeps the child selected last',
    family(true),
    children,
    'cy',
    ['Parent-1', 'cy', ['cy']],
  ],
  [
    'a selected child that no longer exists is replaced by the first',
    family(true),
    children,
    'di',
    ['Parent-1', 'bo', ['bo']],
  ],
  [
    'the parent role may come after another role',
    teacher,
    children,
    undefined,
    ['Parent-1', 'bo', ['bo']],
  ],
  [
    'a learner with children keeps the learner role',
    [account(1, ['A', true])],
    children,
    0,
    ['A-1', 'bo', ['A']],
  ],
  [
    'a selected child is ignored while another role is active',
    family(false),
    children,
    'cy',
    ['Educator-1', 'bo', ['Educator']],
  ],
])('roles of a profile: %s', (_, Accounts, Children, selectedChild, expected) => {
  const { roles, currentGrpExtId, currentGrpChildExtId } = rolesOf(
    { Profile: { Id: 1, Email: 'ann@example.com' }, Accounts, Children },
    selectedChild,
  );
  const current = roles.filter((role) => role.IsLastActive);
  expect([
    currentGrpExtId,
    currentGrpChildExtId,
    current.map((role) => role.ChildExtId ?? role.GroupName),
  ]).toEqual(expected);
});

test('switching the role offline makes exactly one role current, and selects a child for a parent', () => {
  const Profile = { Id: 1, Email: 'ann@example.com' };
  const { roles } = rolesOf({ Profile, Accounts: family(true), Children: children });
  expect(roles.map((role) => role.ChildExtId ?? role.GroupName)).toEqual(['Educator', 'bo', 'cy']);
  const names = (newRoles: ReturnType<typeof selectRole>) =>
    newRoles.roles
      .filter((role) => role.IsLastActive)
      .map((role) => role.ChildExtId ?? role.GroupName);
  const toChild = selectRole(roles, 'Parent-1', 'cy');
  expect(names(toChild)).toEqual(['cy']);
  expect(names(selectRole(toChild.roles, 'Educator-1'))).toEqual(['Educator']);
  expect(names(selectRole(toChild.roles, 'Parent-1'))).toEqual(['bo']);
});

test('a role has the permissions of its group and of its user, except those that are denied', () => {
  const role = {
    ExtId: 'a',
    GroupClaims: [{ FeatureName: 'Itinerary', Claims: 7, DeniedClaims: 2 }],
    UserClaims: [{ FeatureName: 'Itinerary', Claims: 8 }],
  };
  expect(claimsOf(role, 'Itinerary')).toBe(13);
  expect(claimsOf({ ...role, GroupClaims: undefined }, 'Itinerary')).toBe(8);
  expect(claimsOf(role, 'Hubs')).toBe(0);
});
