import { api } from '../../services/clients';
import { isRefusal } from '../../services/request';
import { getDeepLink } from '../../shell/navigation/DeepLinks';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { checkIsConnected } from '../../shell/store/connection';
import {
  type ActionOfType,
  call,
  combineFlows,
  type Flow,
  handleLatestOf,
  handleLeading,
  OFFLINE_ERROR,
  put,
  select,
  take,
  UserFacingError,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { changeUser, OFFER_CANCEL_AFTER_MS, withCancelDialog } from '../session/changeUser';
import { restoreSignIn, toSavedAccount, watchRenewal } from '../session/Renewal';
import {
  clearUser,
  errorDetailsOf,
  openStartPageAndLink,
  throwIfEmailNotConfirmed,
} from '../session/Session';
import {
  addAccount,
  logout,
  removeAccountFromDevice,
  resendConfirmationEmail,
  switchAccount,
} from '../session/SwitchFlows';
import { socialLogins } from './SocialFlows';

const LOGIN_FAILED = 'Failed to login';

function* signInWithPassword(username: string, password: string): Flow {
  if (!(yield* checkIsConnected())) throw OFFLINE_ERROR;
  // The server has replied, so the app is online. The store may still say offline, e.g. if the app was started offline.
  yield* put(ActionCreators.appSetOnline(true));
  const reply = yield* call(api.auth.signIn, username, password);
  if (!reply.ok || !reply.data) {
    yield* throwIfEmailNotConfirmed(reply, username);
    const description = isRefusal(reply) && errorDetailsOf(reply).error_description;
    throw description
      ? new UserFacingError(LOGIN_FAILED, description)
      : new UserFacingError(
          LOGIN_FAILED,
          'Please check your Internet connection',
          'Please register yourself to the Wifi',
        );
  }
  const account = toSavedAccount(username, reply.data);
  const { accessToken, refreshToken, expireAt } = account;
  const isSignedIn = yield* changeUser(
    account,
    ActionCreators.authLoginSuccess(username, accessToken, refreshToken, expireAt),
    ActionCreators.userAddAccount(account),
  );
  if (!isSignedIn) throw new UserFacingError(LOGIN_FAILED, 'Please try again later.');
}

/**
 * If a failed sign-in or token renewal has signed the user out, clears the user's data and opens the sign-in page.
 * Without this, somebody who then continues as a guest would still have the user's role and pages.
 */
function* watchSignInFailures(): Flow {
  while (true) {
    yield* take(
      'AUTH_LOGIN_FAILURE',
      'AUTH_LOGIN_GOOGLE_FAILURE',
      'AUTH_LOGIN_FACEBOOK_FAILURE',
      'AUTH_LOGIN_APPLE_FAILURE',
      'AUTH_REFRESH_TOKEN_FAILURE',
    );
    const isSignedOut = !(yield* select(StoreSelectors.getAuthIsLoggedIn));
    if (isSignedOut && (yield* select(StoreSelectors.getUserId))) {
      yield* clearUser();
      yield* put(ActionCreators.navResetToSignIn());
    }
  }
}

/**
 * The handlers of all actions that change the signed-in user. Each action cancels the handler that is still running, so
 * that the last action wins.
 */
const userChangeHandlers = {
  AUTH_LOGIN_ATTEMPT: ({ username, password }: ActionOfType<'AUTH_LOGIN_ATTEMPT'>) =>
    withCancelDialog(
      'Signing in',
      () => signInWithPassword(username, password),
      OFFER_CANCEL_AFTER_MS,
    ),
  ...socialLogins,
  *AUTH_LOGIN_AS_GUEST(): Flow {
    yield* openStartPageAndLink(yield* call(getDeepLink, true));
  },
  USER_NEW_ACCOUNT_LOGIN_ATTEMPT: addAccount,
  USER_SWITCH_ACCOUNT_ATTEMPT: switchAccount,
  *USER_SWITCH_ACCOUNT_CLEAR_BUSY(): Flow {},
  USER_REMOVE_ACCOUNT_FROM_DEVICE: removeAccountFromDevice,
  AUTH_LOGOUT: logout,
};

/**
 * The renewal of tokens is not part of `userChangeHandlers`, because it must never be cancelled: the new tokens would
 * be lost, and the old tokens no longer work.
 */
export const LoginFlows = combineFlows([
  watchSignInFailures,
  handleLatestOf(userChangeHandlers),
  handleLeading('AUTH_REFRESH_TOKEN_ATTEMPT', restoreSignIn),
  watchRenewal,
  handleLeading('USER_RESEND_CONFIRMATION_EMAIL', resendConfirmationEmail),
]);
