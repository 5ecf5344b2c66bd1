import { useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { ActionCreators } from '../shell/ActionCreators';
import { useRead, useSend } from '../shell/hooks';
import type { ScreenProps } from '../shell/navigation/NavActions';
import { StoreSelectors } from '../shell/StoreSelectors';
import { Look } from '../shell/theme';
import { Button } from '../widgets/Button';
import { FormTextInput, type FormTextInputHandle } from '../widgets/FormTextInput';
import { LoadingButton } from '../widgets/LoadingButton';
import { ToastHelper } from '../widgets/ToastHelper';
import { AuthPage } from './AuthPage';
import { ParentEmailResendModal } from './ParentEmailResendModal';
import { SocialButtons } from './SocialButtons';

/** Adds an account beside the one that is signed in, or renews a saved one whose sign-in has run out. */
export function SettingsSwitchAccountsLoginScreen({
  params,
}: ScreenProps<'settingsSwitchAccountsLogin'>) {
  const send = useSend();
  const isBusy = useRead(StoreSelectors.getUserAccountsIsBusy);
  const [email, setEmail] = useState(params.username ?? '');
  const [password, setPassword] = useState('');
  const passwordField = useRef<FormTextInputHandle>(null);

  const login = () => {
    if (isBusy) return;
    if (email && password) send(ActionCreators.userNewAccountLoginAttempt(email, password));
    else ToastHelper.showError('Please enter both email and password.');
  };

  return (
    <AuthPage>
      <FormTextInput
        placeholder="Email"
        aria-label="usernameTxt"
        value={email}
        onChangeText={setEmail}
        inputMode="email"
        autoComplete="username"
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => passwordField.current?.focus()}
      />
      <FormTextInput
        ref={passwordField}
        placeholder="Password"
        aria-label="passwordTxt"
        value={password}
        onChangeText={setPassword}
        secureTextEntry
        autoComplete="current-password"
        autoCorrect={false}
        returnKeyType="done"
        onSubmitEditing={login}
      />
      <LoadingButton
        text="Login"
        accessibilityLabel="loginBtn"
        allCaps={false}
        loading={isBusy}
        onPress={login}
        style={styles.pill}
      />
      <Button
        text="Sign Up"
        aria-label="signUpBtn"
        kind="plain"
        isPill
        onPress={() => send(ActionCreators.navToSettingsSwitchAccountSignUp())}
        style={styles.signUp}
      />
      <SocialButtons isSwitchAccount />
      <Button
        text="Forgot Password?"
        aria-label="frgtPwdBtn"
        kind="text"
        onPress={() => send(ActionCreators.navToSettingsSwitchAccountForgotPassword())}
        style={styles.forgotten}
      />
      <ParentEmailResendModal />
    </AuthPage>
  );
}

const styles = StyleSheet.create({
  signUp: { marginTop: 6 },
  pill: { borderRadius: Look.radius.round },
  forgotten: { marginTop: 6, alignSelf: 'center' },
});
