import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { balancedLines } from '../platform/page/pageStyles';
import { Colors, Look } from '../shell/theme';
import { Button } from './Button';
import { Icon, type IconName } from './Icon';
import { textStyles } from './textStyles';

type EmptyPageProps = {
  /** Pass an element instead of a string if a part of the text can be pressed. */
  text: ReactNode;
  icon?: IconName;
  /** Shows `text` as an error message, which screen readers announce at once. */
  isFailed?: boolean;
  onRetry?: () => void;
  retryText?: string;
  /** A button for the next step, e.g. to create the first item. Not needed if a floating button does the same. */
  children?: ReactNode;
};

export function EmptyPage({
  text,
  icon,
  isFailed = false,
  onRetry,
  retryText = 'Try again',
  children,
}: EmptyPageProps) {
  return (
    <View style={styles.page} role={isFailed ? 'alert' : undefined}>
      <View style={[styles.disc, isFailed && styles.failed]}>
        <Icon
          name={icon ?? (isFailed ? 'cloud-alert' : 'inbox')}
          size={40}
          color={isFailed ? Look.errorColor : Colors.forumThemeBlue}
          strokeWidth={1.5}
        />
      </View>
      {typeof text === 'string' ? <Text style={[styles.text, balancedLines]}>{text}</Text> : text}
      {(onRetry || children) && (
        <View style={styles.buttons}>
          {onRetry && <Button text={retryText} kind="plain" onPress={onRetry} />}
          {children}
        </View>
      )}
    </View>
  );
}

type EmptySectionProps = Pick<EmptyPageProps, 'icon' | 'isFailed' | 'onRetry'> & { text: string };

/** A smaller `EmptyPage`, for an empty section of a page. */
export const EmptySection = ({ text, icon = 'inbox', isFailed, onRetry }: EmptySectionProps) => (
  <View style={[styles.section, isFailed && styles.failed]}>
    <Icon
      name={isFailed ? 'cloud-alert' : icon}
      color={isFailed ? Look.errorColor : Look.iconColor}
    />
    <Text style={styles.sectionText}>{text}</Text>
    {onRetry && (
      <Button text="Try again" kind="text" onPress={onRetry} style={styles.retryButton} />
    )}
  </View>
);

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    alignSelf: 'stretch',
    alignItems: 'center',
    justifyContent: 'center',
    gap: Look.space.m,
    padding: Look.space.xl,
  },
  disc: {
    width: 80,
    height: 80,
    borderRadius: 40,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Look.tintBlue,
  },
  failed: { backgroundColor: Look.tintRed },
  text: { ...textStyles.text, color: Colors.textSecondary, textAlign: 'center', maxWidth: 320 },
  section: {
    minHeight: 56,
    maxWidth: '100%',
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.m,
    paddingVertical: Look.space.s,
    paddingLeft: Look.space.l,
    paddingRight: 20,
    borderRadius: Look.radius.card,
    backgroundColor: Look.insetBackground,
  },
  sectionText: { ...textStyles.text, flexShrink: 1, color: Colors.textSecondary },
  retryButton: { marginVertical: -Look.space.s, marginRight: -Look.space.m },
  buttons: { width: '100%', maxWidth: 240, gap: Look.space.xs },
});
