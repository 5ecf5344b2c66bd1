import { api } from '../../services/clients';
import { getDeepLink } from '../../shell/navigation/DeepLinks';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { EventLog } from '../../shell/store/EventLog';
import {
  type ActionOfType,
  call,
  type Flow,
  put,
  select,
  spawn,
  UserFacingError,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { throwIfOffline } from '../../shell/store/serverRequests';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { KeyValue } from '../../storage/KeyValue';
import { showAlert } from '../../widgets/layers/showAlert';
import type { SavedAccount } from '../UserSlice';
import { changeUser, withCancelDialog } from './changeUser';
import { isTokenFresh, renewAccount, signInArguments, toSavedAccount } from './Renewal';
import {
  clearUser,
  errorDetailsOf,
  removeNotifications,
  throwIfEmailNotConfirmed,
} from './Session';

export function* logout(): Flow {
  yield* put(ActionCreators.navResetToSignIn());
  yield* clearUser();
  // Reset the Bluetooth chat's settings, because they belong to the user. The chat itself stops after each sign-out.
  for (const key of ['OfflineChatInitOnStart', 'OfflineChatBackgroundMode']) {
    KeyValue.removeItem(key).catch(EventLog.logError);
  }
  yield* put(ActionCreators.offlineChatSetSettings({ initOnStart: false, backgroundMode: false }));
  yield* removeNotifications();
  // Discard a link that has not been opened yet, because it must not open for the next user: `getDeepLink` returns the
  // link and removes it. A guest's link is kept, because guests sign in to open it.
  const isGuest = yield* select(StoreSelectors.getAuthGuestStatus);
  if (!isGuest) yield* spawn(() => call(getDeepLink));
}

type SwitchRequest = Omit<ActionOfType<'USER_SWITCH_ACCOUNT_ATTEMPT'>, 'type'>;

/** Switches to another account. The current user stays signed in until the switch has succeeded. */
function* switchToSavedAccount({ account, shouldRefresh }: SwitchRequest): Flow {
  const { authLoginSuccess, authRefreshTokenSuccess, navToSettingsSwitchAccountsLogin } =
    ActionCreators;
  if (!shouldRefresh) {
    if (yield* changeUser(account, authLoginSuccess(...signInArguments(account)))) return;
  } else {
    const saved = (yield* select(StoreSelectors.getUserAccount, account.username)) ?? account;
    const signInWith = (savedAccount: SavedAccount) =>
      changeUser(savedAccount, authRefreshTokenSuccess(...signInArguments(savedAccount)));
    if (isTokenFresh(saved) && (yield* signInWith(saved))) return;
    const { newAccount, reply } = yield* renewAccount(saved);
    if (newAccount) {
      if (yield* signInWith(newAccount)) return;
    } else if (saved.refreshToken && errorDetailsOf(reply).error !== 'invalid_grant') {
      throw new UserFacingError('Error', 'Unable to switch accounts. Please try again later.');
    }
  }
  yield* put(navToSettingsSwitchAccountsLogin(account.username));
  throw new UserFacingError('Your login session has expired', 'Please re-login.');
}

function* switchWithCancelDialog(request: SwitchRequest): Flow {
  yield* withCancelDialog('Switching account', () => switchToSavedAccount(request));
  yield* put(ActionCreators.userSwitchAccountSuccess());
  if (request.shouldRefresh)
    ToastHelper.showSuccess('Switch account success', 'You will be redirecting to Home Page.');
}

export function* switchAccount(request: ActionOfType<'USER_SWITCH_ACCOUNT_ATTEMPT'>): Flow {
  yield* throwIfOffline(
    new UserFacingError('App is offline', 'Please check your Internet connection'),
  );
  yield* switchWithCancelDialog(request);
}

/**
 * Removes an account from this device. If this account is signed in, the app first switches to another saved account,
 * or signs the user out if no other account is saved.
 */
export function* removeAccountFromDevice({
  username,
}: ActionOfType<'USER_REMOVE_ACCOUNT_FROM_DEVICE'>): Flow {
  yield* throwIfOffline(
    new UserFacingError('App is offline', 'Unable to remove accounts while offline'),
  );
  const choice = yield* call(
    showAlert,
    'Confirm remove account?',
    `Are you sure you want to remove ${username}?`,
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Confirm', style: 'destructive' },
    ] as const,
  );
  if (choice !== 'Confirm') return;
  const accounts = yield* select(StoreSelectors.getUserAllAccounts);
  const account = accounts.find((saved) => saved.username === username);
  const otherAccount = accounts.find((saved) => saved !== account);
  const isCurrent = username === (yield* select(StoreSelectors.getAuthUsername));
  if (isCurrent && otherAccount)
    yield* switchWithCancelDialog({ account: otherAccount, shouldRefresh: true });
  if (account) yield* put(ActionCreators.notifyTokenUnregisterUser(account.accessToken));
  yield* put(ActionCreators.userRemoveAccount(username));
  // Signing out must come last, because it cancels this flow.
  if (isCurrent && !otherAccount) yield* put(ActionCreators.authLogout());
}

export function* addAccount({
  email,
  password,
}: ActionOfType<'USER_NEW_ACCOUNT_LOGIN_ATTEMPT'>): Flow {
  yield* throwIfOffline(new UserFacingError('App is offline', '', 'App is offline'));
  yield* withCancelDialog('Signing in', function* () {
    const reply = yield* call(api.auth.signIn, email, password);
    const createError = (title = 'Something went wrong. Unable to login') =>
      new UserFacingError(title, '', title);
    if (!reply.ok || !reply.data) {
      yield* throwIfEmailNotConfirmed(reply, email);
      throw createError(errorDetailsOf(reply).error_description);
    }
    const account = toSavedAccount(email, reply.data);
    const { authLoginSuccess, userAddAccount } = ActionCreators;
    const signInActions = [authLoginSuccess(...signInArguments(account)), userAddAccount(account)];
    if (!(yield* changeUser(account, ...signInActions))) throw createError();
    yield* put(ActionCreators.userNewAccountLoginSuccess(account));
  });
}

export function* resendConfirmationEmail({
  userEmail,
  parentEmail,
}: ActionOfType<'USER_RESEND_CONFIRMATION_EMAIL'>): Flow {
  const errorTitle = 'Failed to resend email';
  yield* throwIfOffline(new UserFacingError(errorTitle, 'App is offline now.'));
  const reply = yield* call(api.auth.resendConfirmationEmail, userEmail, parentEmail);
  if (!reply.ok) throw new UserFacingError(errorTitle, reply.data?.Message ?? reply.problem);
  ToastHelper.showSuccess('Success', `Email was sent to ${parentEmail || userEmail}`);
}
