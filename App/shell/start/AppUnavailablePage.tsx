import { StyleSheet, Text, View } from 'react-native';
import { Button } from '../../widgets/Button';
import { textStyles } from '../../widgets/textStyles';
import { Look } from '../theme';

type Props = { title: string; message: string; button?: string; onPress: () => void };

/** Replaces the whole app when it cannot start or continue. */
export function AppUnavailablePage({ title, message, button, onPress }: Props) {
  return (
    <View style={styles.page}>
      <Text accessibilityRole="header" style={textStyles.heading}>
        {title}
      </Text>
      <Text style={[textStyles.text, styles.message]}>{message}</Text>
      {!!button && <Button text={button} onPress={onPress} />}
    </View>
  );
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Look.space.m,
    padding: Look.space.xl,
    backgroundColor: 'white',
  },
  message: { maxWidth: Look.width.dialog, textAlign: 'center' },
});
