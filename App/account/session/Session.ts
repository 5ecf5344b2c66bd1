import { isEmulator, isIos } from '../../platform/device';
import { clearNotifications, getNotifyToken } from '../../platform/push';
import type { ApiReply, Refusal } from '../../services/request';
import { followLink } from '../../shell/navigation/followLink';
import { ActionCreators } from '../../shell/store/ActionCreators';
import {
  call,
  type Flow,
  put,
  select,
  spawn,
  UserFacingError,
  withTimeout,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { showAlert } from '../../widgets/layers/showAlert';

// Functions that are shared by sign-in, sign-out and switching accounts.

/** Returns the error details of a failed reply; {} if it has none. */
export const errorDetailsOf = (reply: ApiReply): Refusal => (reply.ok ? null : reply.data) ?? {};

/** Clears the user's profile, roles and data from the store. */
export function* clearUser(): Flow {
  yield* put(ActionCreators.userClearProfile());
  yield* put(ActionCreators.userDataClear());
}

export function* openHome(): Flow {
  const role = yield* select(StoreSelectors.getUserCurrentGroupRoleInfo);
  yield* put(ActionCreators.navResetToExperienceLibrary(role));
}

/** Opens the start page of the current role, and above it the page of the link that has opened the app, if any. */
export function* openFirstPage(link?: string): Flow {
  yield* openHome();
  if (!link) return;
  for (const action of yield* select((state) => followLink(link, state))) yield* put(action);
}

const PUSH_TOKEN_TIMEOUT_MS = 30_000;

/** Returns the device's token for push notifications; undefined if it doesn't get one in time. */
export const waitForPushToken = () =>
  withTimeout(PUSH_TOKEN_TIMEOUT_MS, () => call(getNotifyToken));

/** Registers the device and its user for push notifications. Runs in the background. */
export const registerDevice = (): Flow =>
  spawn(function* () {
    const token = yield* waitForPushToken();
    if (!token) return;
    const { notifyTokenRegisterAnonymous, notifyTokenRegisterUser } = ActionCreators;
    const isSignedIn = yield* select(StoreSelectors.getAuthIsLoggedIn);
    yield* put(isSignedIn ? notifyTokenRegisterUser(token) : notifyTokenRegisterAnonymous(token));
  });

/** Removes the app's notifications from the device. Runs in the background, so that it doesn't delay a sign-in. */
export const removeNotifications = (): Flow => spawn(() => call(clearNotifications));

/** Initializes the Bluetooth chat if the current role may use it. */
export function* initBridgefy(): Flow {
  if (isEmulator()) return;
  const roleKey = yield* select(StoreSelectors.getUserGroupExtId);
  const isInitialized =
    (yield* select(StoreSelectors.getOfflineChatInitializing)) ||
    (yield* select(StoreSelectors.getOfflineChatIsInitialized));
  if (!isInitialized && (yield* select(StoreSelectors.getUserBluetoothChatAccess, roleKey))) {
    yield* put(ActionCreators.offlineChatInitAttempt());
  }
}

/** On iOS, the Bluetooth kit keeps its last user, so it has to be reset when another one signs in. */
export function* destroyBridgefy(username: string): Flow {
  const lastEmail = yield* select(StoreSelectors.getAuthLastLoginEmail);
  if (!isIos || lastEmail.toLowerCase() === username.toLowerCase()) return;
  yield* put(ActionCreators.offlineChatDestroy());
}

const EMAIL_NOT_VERIFIED = 'Warning: Email not verified';

/**
 * The server's exact texts if the user or a parent has not confirmed their e-mail address. Don't correct the spelling.
 */
export const CONFIRM_EMAIL = 'Please confirmed your email before proceed.';
const PARENT_MUST_CONFIRM =
  'Parental consent is required. Please get your parent to confirm your email.';

/** Warns that the e-mail address is not confirmed yet. Returns true if the user wants the confirmation e-mail again. */
export function* askResendEmail(message: string): Flow<boolean> {
  const buttons = [{ text: 'OK' }, { text: 'Resend Email' }] as const;
  return (yield* call(showAlert, EMAIL_NOT_VERIFIED, message, buttons)) === 'Resend Email';
}

/**
 * If a sign-in was refused because an e-mail address is not confirmed yet, offers to send the confirmation e-mail
 * again, and then throws. Otherwise, does nothing.
 */
export function* checkEmailIsConfirmed(reply: ApiReply, username: string): Flow {
  const { error_description: description, ParentEmail = '' } = errorDetailsOf(reply);
  const { userResendConfirmationEmail, uiUserSetResendEmailModal } = ActionCreators;
  if (description === CONFIRM_EMAIL) {
    if (yield* askResendEmail(CONFIRM_EMAIL)) yield* put(userResendConfirmationEmail(username));
    throw new UserFacingError('', '', CONFIRM_EMAIL);
  }
  if (description === PARENT_MUST_CONFIRM) {
    if (yield* askResendEmail('Please get your parent to confirm your email.'))
      yield* put(uiUserSetResendEmailModal(true, username, ParentEmail));
    throw new UserFacingError('', '', 'Parental consent is required');
  }
}
