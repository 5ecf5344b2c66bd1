import type { ReactNode } from 'react';
import { Image, type ImageSourcePropType, StyleSheet, Text, View } from 'react-native';
import { Look } from '../../shell/theme';
import { textStyles } from '../../widgets/textStyles';

type ListTitleProps = { picture: ImageSourcePropType; title: string; children?: ReactNode };

export const ListTitle = ({ picture, title, children }: ListTitleProps) => (
  <View style={styles.row}>
    <Image source={picture} style={styles.picture} resizeMode="contain" />
    <Text role="heading" aria-level={2} style={[textStyles.heading, styles.title]}>
      {title}
    </Text>
    {children}
  </View>
);

const styles = StyleSheet.create({
  row: {
    minHeight: Look.minTouchSize,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.s,
  },
  picture: { width: 24, height: 22 },
  title: { flexShrink: 1, marginRight: 'auto' },
});
