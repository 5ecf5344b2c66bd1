import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../shell/theme';
import { Button } from './Button';
import { Icon, type IconName } from './Icon';
import { textStyles } from './textStyles';

type EmptyPageProps = {
  text: string;
  icon?: IconName;
  /** Something went wrong, as against: there is nothing yet. */
  isFailed?: boolean;
  onRetry?: () => void;
  retryText?: string;
};

export function EmptyPage({
  text,
  icon,
  isFailed = false,
  onRetry,
  retryText = 'Try again',
}: EmptyPageProps) {
  return (
    <View style={styles.page} role={isFailed ? 'alert' : undefined}>
      <View style={[styles.disc, isFailed && styles.failedDisc]}>
        <Icon
          name={icon ?? (isFailed ? 'cloud-alert' : 'inbox')}
          size={40}
          color={isFailed ? Look.alert : Colors.forumThemeBlue}
          strokeWidth={1.5}
        />
      </View>
      <Text style={styles.text}>{text}</Text>
      {onRetry && <Button text={retryText} kind="text" icon="refresh-cw" onPress={onRetry} />}
    </View>
  );
}

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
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
  failedDisc: { backgroundColor: Look.tintRed },
  text: { ...textStyles.text, color: Colors.textSecondary, textAlign: 'center', maxWidth: 320 },
});
