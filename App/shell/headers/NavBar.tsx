import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, UiTheme } from '../theme';

type Props = { left?: ReactNode; title?: ReactNode; right?: ReactNode; color?: string };

/** The bar above a page. The title gives way to the buttons, never the other way round. */
export const NavBar = ({ left, title, right, color = Colors.navBar }: Props) => (
  <View style={[styles.bar, { backgroundColor: color }]}>
    <View style={styles.side}>{left}</View>
    <Text
      accessibilityRole="header"
      numberOfLines={1}
      maxFontSizeMultiplier={1.3}
      style={styles.title}
    >
      {title}
    </Text>
    <View style={[styles.side, styles.right]}>{right}</View>
  </View>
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
  side: { flex: 1, minWidth: 'auto', flexDirection: 'row', paddingBottom: 6 },
  right: { justifyContent: 'flex-end' },
  title: { ...navigationBar.title, flexShrink: 1, lineHeight: 24, marginBottom: 16 },
});
