import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../shell/theme';
import { Icon, type IconName } from '../widgets/Icon';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';

type SettingsRowProps = {
  text: string;
  icon?: IconName;
  accessibilityLabel: string;
  /** What stands at the right end; a row that can be pressed shows an arrow there. */
  children?: ReactNode;
  onPress?: () => void;
};

export function SettingsRow({
  text,
  icon,
  accessibilityLabel,
  children,
  onPress,
}: SettingsRowProps) {
  const content = (
    <>
      {icon && <Icon name={icon} color={Look.icon} />}
      <Text style={[textStyles.text, styles.text]}>{text}</Text>
      {children ?? (onPress && <Icon name="chevron-right" color={Look.icon} />)}
    </>
  );
  return onPress ? (
    <Touch aria-label={accessibilityLabel} onPress={onPress} style={styles.row}>
      {content}
    </Touch>
  ) : (
    <View aria-label={accessibilityLabel} style={styles.row}>
      {content}
    </View>
  );
}

/** The value of a row that only tells. */
export const RowValue = ({ children }: { children: string }) => (
  <Text selectable style={[textStyles.text, styles.value]}>
    {children}
  </Text>
);

const styles = StyleSheet.create({
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: Look.space.m,
    paddingHorizontal: Look.space.l,
    paddingVertical: Look.space.s,
    borderBottomWidth: 1,
    borderBottomColor: Look.line,
    backgroundColor: Colors.background,
  },
  text: { flexShrink: 0, flexGrow: 1 },
  value: { flexShrink: 1, textAlign: 'right', color: Colors.textSecondary },
});
