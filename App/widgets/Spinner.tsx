import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Colors } from '../shell/theme';

type SpinnerProps = { size?: 'small' | 'large'; color?: string };

export function Spinner({ size = 'small', color = Colors.darkBlue }: SpinnerProps) {
  return <ActivityIndicator size={size} color={color} aria-label="Loading" />;
}

type BusyIndicatorProps = { isBusy: boolean; style?: StyleProp<ViewStyle> };

/** The spinner of a page that is asking for something. */
export function BusyIndicator({ isBusy, style }: BusyIndicatorProps) {
  if (!isBusy) return null;
  return (
    <View style={style}>
      <Spinner />
    </View>
  );
}

/** Fills the free room of a page that has nothing to show yet. */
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
