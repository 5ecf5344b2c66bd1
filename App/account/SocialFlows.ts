import { closeProviderWindow } from '../platform/signInProvider';
import type { AuthApi } from '../services/AuthApi';
import type { UserApi } from '../services/UserApi';
import { ActionCreators } from '../shell/store/ActionCreators';
import { checkIsConnected } from '../shell/store/connection';
import { EventLog } from '../shell/store/EventLog';
import { call, type Flow, fork, handleOneAtATime, put } from '../shell/store/flows';
import { ToastHelper } from '../widgets/ToastHelper';
import { askPerson, getAccessKey, type Person, type Provider, today } from './providers';
import { accountOf, signInOf } from './Renewal';
import {
  APP_OFFLINE,
  destroyBridgefy,
  enter,
  fail,
  openFirstPage,
  refusalOf,
  registerDevice,
  tidyNotifications,
} from './Session';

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

const outcomes = {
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

/** `isAdding`: beside an account that is signed in, which a failure leaves as it is. */
function* signInWith(
  authApi: AuthApi,
  userApi: UserApi,
  provider: Provider,
  isAdding: boolean,
): Flow {
  const { title, success, failure, cancel } = outcomes[provider];
  const failed = `Failed to login using ${title}.`;
  function* end(toast: [title: string, message: string], type?: string, message?: string): Flow {
    closeProviderWindow();
    ToastHelper.showError(...toast);
    yield* isAdding ? put(cancel()) : fail(failure(type, message));
  }

  if (!(yield* checkIsConnected(userApi))) {
    yield* end(['Offline', APP_OFFLINE], 'Offline', APP_OFFLINE);
    return;
  }
  yield* put(ActionCreators.appSetOnline(true));
  let person: Person | null;
  try {
    person = yield* call(askPerson, provider);
  } catch (error) {
    EventLog.logError(error);
    yield* end([failed, 'Please try again later.']);
    return;
  }
  if (!person) {
    yield* put(cancel());
    return;
  }

  const { email, firstName, lastName } = person;
  const date = today();
  const key = getAccessKey(provider, email, date);
  const exchange = {
    google: authApi.googleSignIn,
    facebook: authApi.facebookSignIn,
    apple: authApi.appleSignIn,
  }[provider];
  const reply = yield* call(exchange, key, email, firstName, lastName, date);
  if (!reply.ok || !reply.data) {
    const { error, error_description: description } = refusalOf(reply);
    if (description) yield* end(['Failed to login', description], error, description);
    else {
      yield* end(
        [failed, 'Please check your Internet connection.'],
        'Error',
        'Something went wrong. Please check your Internet connection and try again.',
      );
    }
    return;
  }

  yield* destroyBridgefy(email);
  const account = accountOf(email, reply.data, true);
  const [, accessToken, refreshToken, expireAt] = signInOf(account);
  yield* put(ActionCreators.userAddAccount(account));
  if (!(yield* enter(email, success(email, accessToken, refreshToken, expireAt)))) return;
  if (isAdding) yield* put(ActionCreators.userNewAccountLoginSuccess(account));
  yield* registerDevice();
  yield* tidyNotifications();
  yield* openFirstPage();
}

export function* watchSocialLogins(authApi: AuthApi, userApi: UserApi): Flow {
  const watch = (
    type: 'AUTH_LOGIN_GOOGLE_ATTEMPT' | 'AUTH_LOGIN_FACEBOOK_ATTEMPT' | 'AUTH_LOGIN_APPLE_ATTEMPT',
    provider: Provider,
  ) =>
    fork(() =>
      handleOneAtATime(type, ({ isSwitchAccount }) =>
        signInWith(authApi, userApi, provider, isSwitchAccount),
      ),
    );
  yield* watch('AUTH_LOGIN_GOOGLE_ATTEMPT', 'google');
  yield* watch('AUTH_LOGIN_FACEBOOK_ATTEMPT', 'facebook');
  yield* watch('AUTH_LOGIN_APPLE_ATTEMPT', 'apple');
}
