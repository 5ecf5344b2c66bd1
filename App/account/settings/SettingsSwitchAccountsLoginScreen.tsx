import type { ScreenProps } from '../../shell/navigation/NavActions';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { SignInForm } from '../signIn/SignInForm';

/** Signs in to an additional account, or to a saved account whose session has expired. */
export function SettingsSwitchAccountsLoginScreen({
  params,
}: ScreenProps<'settingsSwitchAccountsLogin'>) {
  const send = useSend();
  const login = (email: string, password: string) => {
    if (email && password) send(ActionCreators.userNewAccountLoginAttempt(email, password));
    else ToastHelper.showError('Please enter both email and password.');
  };
  return (
    <SignInForm
      initialUsername={params.username ?? ''}
      isBusy={useRead(StoreSelectors.getUserAccountsIsBusy)}
      onLogin={login}
      onSignUp={() => send(ActionCreators.navToSettingsSwitchAccountSignUp())}
      onForgotPassword={() => send(ActionCreators.navToSettingsSwitchAccountForgotPassword())}
      isSwitchAccount
    />
  );
}
