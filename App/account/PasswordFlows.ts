import type { UserApi } from '../services/UserApi';
import { ActionCreators } from '../shell/store/ActionCreators';
import { send } from '../shell/store/ask';
import { call, type Flow, handleOneAtATime, put } from '../shell/store/flows';
import { ToastHelper } from '../widgets/ToastHelper';
import { refused } from './refused';
import { checkIsOnline } from './Session';

export const watchReset = (userApi: UserApi) => (): Flow =>
  handleOneAtATime('ACCOUNT_RESET_ATTEMPT', function* ({ email }) {
    yield* checkIsOnline();
    const reply = yield* call(userApi.resetPassword, email);
    if (!reply.ok) throw refused('Unable to reset password', reply);
    yield* put(ActionCreators.accountResetSuccess());
  });

export const watchChangePassword = (userApi: UserApi) => (): Flow =>
  handleOneAtATime('ACCOUNT_CHANGE_PASSWORD_ATTEMPT', function* (action) {
    yield* checkIsOnline();
    const { oldPassword, newPassword, confirmPassword } = action;
    const reply = yield* send((token, roleKey) =>
      userApi.changePassword(token, oldPassword, newPassword, confirmPassword, roleKey),
    );
    if (!reply.ok) throw refused('Unable to change password!', reply);
    yield* put(ActionCreators.accountChangePasswordSuccess());
    ToastHelper.showSuccess('Success', 'Password changed.');
  });
