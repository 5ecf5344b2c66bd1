import { ActivityIndicator, Image, StatusBar, StyleSheet, View } from 'react-native';
import { Colors, Images } from '../theme';

export const LoadingScreen = () => (
  <View style={styles.page}>
    <StatusBar barStyle="dark-content" />
    <Image
      source={Images.tiroLogo}
      resizeMode="contain"
      style={styles.logo}
      accessibilityLabel="Tiro"
    />
    <ActivityIndicator size="large" color={Colors.blue} style={styles.spinner} />
  </View>
);

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.background,
  },
  logo: { width: 190, height: 77 },
  spinner: { position: 'absolute', left: 0, right: 0, bottom: '25%' },
});
