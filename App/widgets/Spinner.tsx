import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Colors } from '../shell/theme';

type SpinnerProps = { size?: 'small' | 'large'; color?: string };

export function Spinner({ size = 'small', color = Colors.darkBlue }: SpinnerProps) {
  return <ActivityIndicator size={size} color={color} aria-label="Loading" />;
}

export function PageSpinner() {
  return (
    <View style={styles.page}>
      <Spinner size="large" />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 120, alignItems: 'center', justifyContent: 'center' },
});
