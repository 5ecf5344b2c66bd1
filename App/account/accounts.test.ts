import { expect, test } from 'vitest';
import { ActionCreators, type AppAction } from '../shell/store/ActionCreators';
import { RootReducer } from '../shell/store/RootReducer';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { storeRestore } from '../shell/store/slices';
import { extractTokens, restoreTokens } from './session/Tokens';

const initialState = RootReducer(undefined, { type: 'start' });
const stateAfter = (...actions: AppAction[]) => actions.reduce(RootReducer, initialState);
const signedInState = stateAfter(
  ActionCreators.userGetProfileSuccess({
    Profile: { Id: 1, Email: 'ann@example.com' },
    Accounts: [
      {
        AccountId: 1,
        Account: {},
        Groups: [{ Name: 'Learner', ExtId: 'key', IsLastActive: true }],
      },
    ],
  }),
  ActionCreators.authLoginSuccess('Ann@Example.com', 'access-1', 'refresh-1', 3600),
  ActionCreators.userAddAccount({
    username: 'Ann@Example.com',
    accessToken: 'access-1',
    refreshToken: 'refresh-1',
    expireAt: 3600,
  }),
  ActionCreators.userAddAccount({
    username: 'bo@example.com',
    accessToken: 'access-2',
    refreshToken: 'refresh-2',
    expireAt: 3600,
  }),
);

test('tokens are saved separately from the state, and the user is still signed in after a restart', () => {
  const loadingState = RootReducer(signedInState, ActionCreators.userGetProfile());
  const { slices, tokens } = extractTokens({ login: loadingState.login, user: loadingState.user });
  expect(JSON.stringify(slices)).not.toMatch(/access-|refresh-/);

  const restart = (savedTokens: typeof tokens) =>
    RootReducer(initialState, storeRestore(restoreTokens(slices, savedTokens)));
  const restored = restart(tokens);
  expect(restored.login.user).toEqual(signedInState.login.user);
  expect(restored.user.accounts).toEqual(signedInState.user.accounts);
  expect(StoreSelectors.getUserProfileIsBusy(restored)).toBe(false);
  expect(StoreSelectors.getUserGroupExtId(restored)).toBe('key');

  const withoutTokens = restart({});
  expect(StoreSelectors.getAuthIsLoggedIn(withoutTokens)).toBe(false);
  expect(StoreSelectors.getUserGroupExtId(withoutTokens)).toBeNull();
  expect(StoreSelectors.getUserAllAccounts(withoutTokens)).toHaveLength(2);
});

test.each([
  ['App is currently offline', true],
  ['Please try logging in again', false],
  [undefined, false],
])(
  'if renewing the access token fails with the message "%s", the user stays signed in: %s',
  (message, staysSignedIn) => {
    const state = RootReducer(
      signedInState,
      ActionCreators.authRefreshTokenFailure('Error', message),
    );
    expect(StoreSelectors.getAuthIsLoggedIn(state)).toBe(staysSignedIn);
  },
);

test('if an account is added again with capitals in its username, no second account is saved', () => {
  const account = { accessToken: 'x', refreshToken: 'y', expireAt: 60, username: 'BO@example.com' };
  const state = RootReducer(signedInState, ActionCreators.userAddAccount(account));
  expect(
    state.user.accounts.accounts.map(({ username, accessToken }) => [username, accessToken]),
  ).toEqual([
    ['ann@example.com', 'access-1'],
    ['bo@example.com', 'x'],
  ]);
});
