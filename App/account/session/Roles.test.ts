import { expect, test } from 'vitest';
import type { AccountEntry, ChildEntry } from '../../services/accountRecords';
import { type ChosenChild, claimsOf, rolesOf, withRole } from './Roles';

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

test.each<[string, AccountEntry[], ChildEntry[], ChosenChild | undefined, unknown[]]>([
  [
    'the last flagged group gives the key',
    [account(1, ['A', false]), account(2, ['B', true])],
    [],
    undefined,
    ['B-2', null, ['B']],
  ],
  ['no flag, no role', [account(1, ['A', false])], [], undefined, ['', null, []]],
  ['no remembered child', family(true), children, undefined, ['Parent-1', 'bo', ['bo']]],
  ['a remembered child', family(true), children, 'cy', ['Parent-1', 'cy', ['cy']]],
  ['a child that is gone', family(true), children, 'di', ['Parent-1', 'bo', ['bo']]],
  ['a teacher as parent', teacher, children, undefined, ['Parent-1', 'bo', ['bo']]],
  ['a learner with children', [account(1, ['A', true])], children, 0, ['A-1', 'bo', ['A']]],
  [
    'a remembered child while another role is active',
    family(false),
    children,
    'cy',
    ['Educator-1', 'bo', ['Educator']],
  ],
])('roles of a profile: %s', (_, Accounts, Children, chosen, expected) => {
  const { roles, currentGrpExtId, currentGrpChildExtId } = rolesOf(
    { Profile: { Id: 1, Email: 'ann@example.com' }, Accounts, Children },
    chosen,
  );
  const current = roles.filter((role) => role.IsLastActive);
  expect([
    currentGrpExtId,
    currentGrpChildExtId,
    current.map((role) => role.ChildExtId ?? role.GroupName),
  ]).toEqual(expected);
});

test('an offline switch makes one role current, and a parent always acts for a child', () => {
  const Profile = { Id: 1, Email: 'ann@example.com' };
  const { roles } = rolesOf({ Profile, Accounts: family(true), Children: children });
  expect(roles.map((role) => role.ChildExtId ?? role.GroupName)).toEqual(['Educator', 'bo', 'cy']);
  const names = (to: ReturnType<typeof withRole>) =>
    to.roles.filter((role) => role.IsLastActive).map((role) => role.ChildExtId ?? role.GroupName);
  const toChild = withRole(roles, 'Parent-1', 'cy');
  expect(names(toChild)).toEqual(['cy']);
  expect(names(withRole(toChild.roles, 'Educator-1'))).toEqual(['Educator']);
  expect(names(withRole(toChild.roles, 'Parent-1'))).toEqual(['bo']);
});

test('claims are granted by group or person and denied by either', () => {
  const role = {
    ExtId: 'a',
    GroupClaims: [{ FeatureName: 'Itinerary', Claims: 7, DeniedClaims: 2 }],
    UserClaims: [{ FeatureName: 'Itinerary', Claims: 8 }],
  };
  expect(claimsOf(role, 'Itinerary')).toBe(13);
  expect(claimsOf({ ...role, GroupClaims: undefined }, 'Itinerary')).toBe(8);
  expect(claimsOf(role, 'Hubs')).toBe(0);
});
