import { isEmulator, isIos } from '../../platform/device';
import { clearNotifications, getNotifyToken } from '../../platform/push';
import type { ApiReply, Refusal } from '../../services/request';
import { followLink } from '../../shell/navigation/followLink';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { aside, call, type Flow, put, select, Trouble, within } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { showAlert } from '../../widgets/layers/showAlert';

// What every way into an account, out of it and from one to another has in common.

/** What a refusal says; empty when there is no more to say than that there was none. */
export const refusalOf = (reply: ApiReply): Refusal => (reply.ok ? null : reply.data) ?? {};

/** Nothing of the last user stays in sight, and there is no role key any more. */
export function* forgetUser(): Flow {
  yield* put(ActionCreators.userClearProfile());
  yield* put(ActionCreators.userDataClear());
}

export function* openHome(): Flow {
  const role = yield* select(StoreSelectors.getUserCurrentGroupRoleInfo);
  yield* put(ActionCreators.navResetToExperienceLibrary(role));
}

/** The role's own page, and above it the one of the link by which the user came. */
export function* openFirstPage(link?: string): Flow {
  yield* openHome();
  if (!link) return;
  for (const action of yield* select((state) => followLink(link, state))) yield* put(action);
}

const ADDRESS_MAY_TAKE = 30_000;

/** A device may take its time to get the address to which messages are pushed, or never have one. */
export const notifyToken = () => within(ADDRESS_MAY_TAKE, () => call(getNotifyToken));

/** Tells the service where this device is, and whose. Nobody waits for it. */
export const registerDevice = (): Flow =>
  aside(function* () {
    const token = yield* notifyToken();
    if (!token) return;
    const { notifyTokenRegisterAnonymous, notifyTokenRegisterUser } = ActionCreators;
    const isIn = yield* select(StoreSelectors.getAuthIsLoggedIn);
    yield* put(isIn ? notifyTokenRegisterUser(token) : notifyTokenRegisterAnonymous(token));
  });

/** What the device shows must not hold up who is signed in. */
export const tidyNotifications = (): Flow => aside(() => call(clearNotifications));

/** The chat between nearby phones starts by itself in a role that may use it. */
export function* initBridgefy(): Flow {
  if (isEmulator()) return;
  const roleKey = yield* select(StoreSelectors.getUserGroupExtId);
  const isKnown =
    (yield* select(StoreSelectors.getOfflineChatInitializing)) ||
    (yield* select(StoreSelectors.getOfflineChatIsInitialized));
  if (!isKnown && (yield* select(StoreSelectors.getUserBluetoothChatAccess, roleKey))) {
    yield* put(ActionCreators.offlineChatInitAttempt());
  }
}

/** The chat kit on iOS holds on to its last user. Whoever comes next starts it anew. */
export function* destroyBridgefy(username: string): Flow {
  const last = yield* select(StoreSelectors.getAuthLastLoginEmail);
  if (!isIos || last.toLowerCase() === username.toLowerCase()) return;
  yield* put(ActionCreators.offlineChatDestroy());
}

const EMAIL_NOT_VERIFIED = 'Warning: Email not verified';

/** What the token service says while an account waits for its owner or a parent. */
export const CONFIRM_EMAIL = 'Please confirmed your email before proceed.';
const PARENT_MUST_CONFIRM =
  'Parental consent is required. Please get your parent to confirm your email.';

/** Tells that an e-mail address is not confirmed yet, and whether the user wants the e-mail again. */
export function* askResendEmail(message: string): Flow<boolean> {
  const buttons = [{ text: 'OK' }, { text: 'Resend Email' }] as const;
  return (yield* call(showAlert, EMAIL_NOT_VERIFIED, message, buttons)) === 'Resend Email';
}

/** An account that waits for its owner or a parent is no wrong password: they can have the letter again. */
export function* checkIsConfirmed(reply: ApiReply, username: string): Flow {
  const { error_description: description, ParentEmail = '' } = refusalOf(reply);
  const { userResendConfirmationEmail, uiUserSetResendEmailModal } = ActionCreators;
  if (description === CONFIRM_EMAIL) {
    if (yield* askResendEmail(CONFIRM_EMAIL)) yield* put(userResendConfirmationEmail(username));
    throw new Trouble('', '', CONFIRM_EMAIL);
  }
  if (description === PARENT_MUST_CONFIRM) {
    if (yield* askResendEmail('Please get your parent to confirm your email.'))
      yield* put(uiUserSetResendEmailModal(true, username, ParentEmail));
    throw new Trouble('', '', 'Parental consent is required');
  }
}
