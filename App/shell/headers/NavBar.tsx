import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Colors, Look, Metrics, UiTheme } from '../theme';

type Props = { left?: ReactNode; title?: ReactNode; right?: ReactNode; color?: string };

/** The bar above a page. The title gives way to the buttons, never the other way round. */
export function NavBar({ left, title, right, color = Colors.navBar }: Props) {
  return (
    <View style={[styles.bar, { backgroundColor: color }]}>
      <View style={styles.side}>{left}</View>
      <Text accessibilityRole="header" numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.title}>
        {title}
      </Text>
      <View style={[styles.side, styles.right]}>{right}</View>
    </View>
  );
}

type ButtonProps = { onPress: () => void };

export const BackButton = ({ onPress }: ButtonProps) => (
  <Pressable accessibilityRole="button" accessibilityLabel="Back" onPress={onPress} style={styles.button}>
    <Text style={styles.glyph}>‹</Text>
  </Pressable>
);

export const MenuButton = ({ onPress }: ButtonProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel="showDrawerIcon"
    onPress={onPress}
    style={styles.button}
  >
    <Text style={styles.glyph}>☰</Text>
  </Pressable>
);

const { navigationBar } = UiTheme;
const styles = StyleSheet.create({
  bar: {
    height: navigationBar.height,
    paddingBottom: navigationBar.rowMarginBottom,
    flexDirection: 'row',
    alignItems: 'flex-end',
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.frost,
  },
  side: { flexGrow: 1, flexBasis: 0, minWidth: 'auto', flexDirection: 'row' },
  right: { justifyContent: 'flex-end' },
  title: { ...navigationBar.title, flexShrink: 1, lineHeight: 24, marginBottom: 16 },
  button: {
    minWidth: Look.touch,
    height: Look.touch,
    marginBottom: 6,
    paddingHorizontal: 12,
    justifyContent: 'center',
  },
  glyph: { color: Colors.nabBarButtonColor, fontSize: 24, lineHeight: 26 },
});
