import type { ReactNode } from 'react';
import { Image, ImageBackground, ScrollView, StyleSheet, View } from 'react-native';
import { dragClosesKeyboard } from '../../platform/page/gestures';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { Images, Metrics } from '../../shell/theme';

type AuthPageProps = { hasHeader?: boolean; children: ReactNode };

export function AuthPage({ hasHeader = true, children }: AuthPageProps) {
  const { top, bottom } = useScreenInsets();
  return (
    <ImageBackground
      source={Images.bgLogin}
      resizeMode="stretch"
      style={[styles.page, { paddingTop: hasHeader ? 0 : top, paddingBottom: bottom }]}
      imageStyle={styles.picture}
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        {...dragClosesKeyboard}
        automaticallyAdjustKeyboardInsets
        contentContainerStyle={styles.scroll}
      >
        {/* Browsers offer to save a password only if its field is in a form. */}
        <View style={styles.form} role="form">
          <Image source={Images.tiroLogo} style={styles.logo} role="img" aria-label="Tiro" />
          {children}
        </View>
      </ScrollView>
    </ImageBackground>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  picture: { width: '100%', height: '100%' },
  scroll: { flexGrow: 1, paddingHorizontal: 2 * Metrics.marginHorizontal, paddingBottom: 50 },
  form: { width: '100%', maxWidth: Metrics.maxWidthForHighRes, alignSelf: 'center' },
  logo: { width: 190, height: 77, marginTop: 44, marginBottom: 28, alignSelf: 'center' },
});
