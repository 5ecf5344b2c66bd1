import { fireEvent, render, screen } from '@testing-library/react';
import { Dimensions } from 'react-native';
import { Provider } from 'react-redux';
import { legacy_createStore } from 'redux';
import { expect, test, vi } from 'vitest';
import type { GroupRole } from '../../storage/records';
import { ActionCreators } from '../store/ActionCreators';
import { RootReducer } from '../store/RootReducer';
import { SideMenu } from './SideMenu';

const featureClaims = (...names: string[]) => ({
  GroupClaims: names.map((FeatureName) => ({ FeatureName, Claims: 1, DeniedClaims: 0 })),
});
const rowTexts = () => screen.getAllByRole('button').map((row) => row.textContent);

function openMenu(role: Partial<GroupRole> | undefined) {
  const signIn = ActionCreators.authLoginSuccess('ann@example.com', 'access', 'refresh', 3600);
  const signedInState = RootReducer(
    RootReducer(undefined, ActionCreators.navReset('drawerStack')),
    signIn,
  );
  const roles = role ? [{ ExtId: 'r', IsLastActive: true, ...role }] : [];
  const store = legacy_createStore(RootReducer, {
    ...signedInState,
    login: { ...signedInState.login, loginAsGuest: !role },
    user: {
      ...signedInState.user,
      roles: { ...signedInState.user.roles, roles, currentGrpExtId: 'r' },
    },
  });
  render(
    <Provider store={store}>
      <SideMenu />
    </Provider>,
  );
}

const memberFooter = ['Account Settings', 'Switch Account'];
const guestFooter = ['Account Settings', 'Sign Up / Login'];

test.each<[string, Partial<GroupRole> | undefined, string[], string[], string[]]>([
  ['a guest', undefined, ['Library', 'Journal'], [], guestFooter],
  ['a parent', { GroupName: 'Parent' }, ['Connect', 'Library', 'Journal'], [], memberFooter],
  [
    'an educator',
    { GroupName: 'Educator', AccountType: 1, ...featureClaims('Itinerary') },
    ['Schedule', 'Library', 'Journal'],
    ['Planner', 'Connect'],
    memberFooter,
  ],
  [
    'an administrator',
    { GroupName: 'Administrator', AccountType: 1 },
    ['Library', 'Journal'],
    ['Connect'],
    memberFooter,
  ],
  [
    'a learner',
    { GroupName: 'Learner', AccountType: 2, OfflineChat: true, ...featureClaims('Hubs') },
    ['Library', 'Journal', 'Hubs'],
    ['Connect', 'Bluetooth Chat'],
    memberFooter,
  ],
])(
  'the side menu of %s lists only the pages that this user may open',
  (_who, role, pages, tools, footer) => {
    openMenu(role);
    expect(rowTexts()).toEqual([...pages, 'Tools', ...footer]);
    fireEvent.click(screen.getByText('Tools'));
    expect(rowTexts()).toEqual(['Back', ...tools, 'Downloads', 'Scan QR', ...footer]);
  },
);

test('if the school name is malformed, the side menu still shows the username and all pages', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // The window must be high enough for the tall header, which shows each text on its own line.
  const window = { ...Dimensions.get('window'), height: 900 };
  vi.spyOn(Dimensions, 'get').mockReturnValue(window);
  openMenu({ GroupName: 'Learner', SchoolName: { en: 'Maple' } as unknown as string });
  expect(rowTexts()).toEqual(['Library', 'Journal', 'Tools', ...memberFooter]);
  expect(screen.getByText('ann@example.com')).toBeTruthy();
});
