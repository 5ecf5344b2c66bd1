import { Image, type ImageSourcePropType, StyleSheet, Text, View } from 'react-native';
import { openProviderWindow } from '../../platform/signInProvider';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Fonts, Images, Metrics } from '../../shell/theme';
import { showAlert } from '../../widgets/layers/showAlert';
import { Touch } from '../../widgets/Touch';
import { isProviderAvailable, type Provider } from './providers';

const APPLE_NOTICE = `When linking your Apple ID to Tiro, please select "Share my email".

You will not be able to access any content if you hide your Apple ID email.`;

const { authLoginGoogleAttempt, authLoginFacebookAttempt, authLoginAppleAttempt } = ActionCreators;

/** A button for each configured sign-in provider. `isSwitchAccount` is true if another account is already signed in. */
export function SocialButtons({ isSwitchAccount = false }: { isSwitchAccount?: boolean }) {
  const send = useSend();
  const hasGMS = useRead(StoreSelectors.getAppHasGMS);
  const startProviderSignIn = (attempt: Parameters<typeof send>[0]) => {
    // Cancels a sign-in that is still running, which closes its window. So open the new window after that.
    send(attempt);
    openProviderWindow();
  };
  const startAppleSignIn = async () => {
    const choice = await showAlert('Attention!', APPLE_NOTICE, [
      { text: 'OK' },
      { text: 'Cancel', style: 'cancel' },
    ]);
    if (choice === 'OK') startProviderSignIn(authLoginAppleAttempt(isSwitchAccount));
  };

  const handlers: Record<Provider, () => void> = {
    google: () => startProviderSignIn(authLoginGoogleAttempt(isSwitchAccount)),
    facebook: () => startProviderSignIn(authLoginFacebookAttempt(isSwitchAccount)),
    apple: () => void startAppleSignIn(),
  };
  const buttons = hasGMS
    ? PROVIDER_BUTTONS.filter(({ provider }) => isProviderAvailable(provider))
    : [];
  if (!buttons.length) return null;
  return (
    <View style={styles.buttonList}>
      {buttons.map(({ provider, text, logo, logoSize, buttonStyle, logoStyle }) => (
        <Touch key={provider} aria-label={text} onPress={handlers[provider]}>
          {({ isPressed, isHovered }) => (
            <View
              style={[
                styles.button,
                buttonStyle,
                isHovered && styles.hovered,
                isPressed && styles.pressed,
              ]}
            >
              <View style={logoStyle}>
                <Image source={logo} style={{ width: logoSize, height: logoSize }} />
              </View>
              <Text style={styles.text}>{text}</Text>
            </View>
          )}
        </Touch>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  buttonList: { marginTop: 29, gap: Metrics.baseMargin, alignItems: 'center' },
  button: {
    width: 250,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: Metrics.buttonRadius,
  },
  hovered: { opacity: 0.9 },
  pressed: { opacity: 0.75 },
  text: {
    flex: 1,
    textAlign: 'center',
    color: Colors.white,
    fontSize: Fonts.size.medium,
    fontWeight: '600',
  },
  google: { padding: 2, backgroundColor: '#1A73E8' },
  googleLogo: {
    width: 44,
    height: 44,
    borderRadius: 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.white,
  },
  facebook: { paddingHorizontal: 11, backgroundColor: '#4267B2' },
  apple: { paddingHorizontal: 15, backgroundColor: Colors.textDark },
});

type ProviderButton = {
  provider: Provider;
  text: string;
  logo: ImageSourcePropType;
  logoSize: number;
  buttonStyle: object;
  logoStyle?: object;
};
const PROVIDER_BUTTONS: ProviderButton[] = [
  {
    provider: 'google',
    text: 'Sign in with Google',
    logo: Images.googleLogo,
    logoSize: 18,
    buttonStyle: styles.google,
    logoStyle: styles.googleLogo,
  },
  {
    provider: 'facebook',
    text: 'Continue with Facebook',
    logo: Images.facebookLogo,
    logoSize: 26,
    buttonStyle: styles.facebook,
  },
  {
    provider: 'apple',
    text: 'Sign in with Apple',
    logo: Images.appleLogo,
    logoSize: 18,
    buttonStyle: styles.apple,
  },
];
