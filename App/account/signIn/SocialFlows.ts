import { closeProviderWindow } from '../../platform/signInProvider';
import { api } from '../../services/clients';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { checkIsConnected } from '../../shell/store/connection';
import { EventLog } from '../../shell/store/EventLog';
import {
  call,
  type Flow,
  OFFLINE_ERROR,
  put,
  toUserFacingError,
  UserFacingError,
} from '../../shell/store/flows';
import { changeUser, OFFER_CANCEL_AFTER_MS, withCancelDialog } from '../session/changeUser';
import { toSavedAccount } from '../session/Renewal';
import { errorDetailsOf } from '../session/Session';
import { askForIdentity, getAccessKey, getTodayText, type Provider } from './providers';

const {
  authLoginGoogleSuccess,
  authLoginGoogleFailure,
  authLoginGoogleCancel,
  authLoginFacebookSuccess,
  authLoginFacebookFailure,
  authLoginFacebookCancel,
  authLoginAppleSuccess,
  authLoginAppleFailure,
  authLoginAppleCancel,
} = ActionCreators;

const providerActions = {
  google: {
    title: 'Google',
    success: authLoginGoogleSuccess,
    failure: authLoginGoogleFailure,
    cancel: authLoginGoogleCancel,
  },
  facebook: {
    title: 'Facebook',
    success: authLoginFacebookSuccess,
    failure: authLoginFacebookFailure,
    cancel: authLoginFacebookCancel,
  },
  apple: {
    title: 'Apple',
    success: authLoginAppleSuccess,
    failure: authLoginAppleFailure,
    cancel: authLoginAppleCancel,
  },
};

function* signInWith(provider: Provider, isSwitchAccount: boolean): Flow {
  const { title, success, cancel } = providerActions[provider];
  const errorText = `Failed to login using ${title}.`;
  if (!(yield* checkIsConnected())) throw OFFLINE_ERROR;
  yield* put(ActionCreators.appSetOnline(true));
  const identity = yield* call(() =>
    askForIdentity(provider).catch((error) => {
      EventLog.logError(error);
      throw new UserFacingError(errorText, 'Please try again later.');
    }),
  );
  if (!identity) return yield* put(cancel());

  const { email, firstName, lastName } = identity;
  const date = getTodayText();
  const accessKey = getAccessKey(provider, email, date);
  const requestTokens = {
    google: api.auth.googleSignIn,
    facebook: api.auth.facebookSignIn,
    apple: api.auth.appleSignIn,
  }[provider];
  const reply = yield* call(requestTokens, accessKey, email, firstName, lastName, date);
  if (!reply.ok || !reply.data) {
    const { error_description: description } = errorDetailsOf(reply);
    throw description
      ? new UserFacingError('Failed to login', description)
      : new UserFacingError(errorText, 'Please check your Internet connection.');
  }
  const account = toSavedAccount(email, reply.data, true);
  const { accessToken, refreshToken, expireAt } = account;
  const isSignedIn = yield* changeUser(
    account,
    success(email, accessToken, refreshToken, expireAt),
    ActionCreators.userAddAccount(account),
  );
  if (!isSignedIn) throw new UserFacingError(errorText, 'Please try again later.');
  if (isSwitchAccount) yield* put(ActionCreators.userNewAccountLoginSuccess(account));
}

/**
 * If another account is already signed in (`isSwitchAccount`), an error dispatches the `cancel` action, because the
 * `failure` action would sign this account out.
 */
const createLoginHandler = (provider: Provider) =>
  function* ({ isSwitchAccount }: { isSwitchAccount: boolean }): Flow {
    const { title, failure, cancel } = providerActions[provider];
    try {
      const signIn = () => signInWith(provider, isSwitchAccount);
      yield* withCancelDialog(
        `Signing in with ${title}`,
        signIn,
        isSwitchAccount ? 0 : OFFER_CANCEL_AFTER_MS,
      );
    } catch (error) {
      const { failureText } = toUserFacingError(error);
      yield* put(isSwitchAccount ? cancel() : failure('Error', failureText));
      throw error;
    } finally {
      closeProviderWindow();
    }
  };

export const socialLogins = {
  AUTH_LOGIN_GOOGLE_ATTEMPT: createLoginHandler('google'),
  AUTH_LOGIN_FACEBOOK_ATTEMPT: createLoginHandler('facebook'),
  AUTH_LOGIN_APPLE_ATTEMPT: createLoginHandler('apple'),
};
