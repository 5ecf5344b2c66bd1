import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Metrics } from '../theme';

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

const styles = StyleSheet.create({
  bar: {
    height: Metrics.navBarHeight,
    paddingBottom: Metrics.navBarOffset,
    flexDirection: 'row',
    alignItems: 'flex-end',
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.frost,
  },
  side: { flex: 1, minWidth: 'auto', flexDirection: 'row', paddingBottom: 6 },
  right: { justifyContent: 'flex-end' },
  title: {
    flexShrink: 1,
    marginBottom: 16,
    fontSize: 16,
    lineHeight: 24,
    fontWeight: '600',
    letterSpacing: -0.1,
    color: '#566068',
  },
});
