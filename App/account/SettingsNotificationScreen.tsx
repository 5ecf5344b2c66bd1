import { StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../shell/ActionCreators';
import { useSend } from '../shell/hooks';
import { Look } from '../shell/theme';
import { Button } from '../widgets/Button';
import { CheckBox } from '../widgets/CheckBox';
import { textStyles } from '../widgets/textStyles';
import { SettingsPage } from './SettingsPage';

const CHOICES = [
  'Tiro makes an announcement',
  'Someone leaves a question on my course',
  'Someone reviews my course',
  'Tiro asks me to review a course',
];

/** Nothing opens this page yet, and no service takes its answers. */
export function SettingsNotificationScreen() {
  const send = useSend();
  return (
    <SettingsPage isForm>
      <Text style={textStyles.text}>Send me an email when/about:</Text>
      {CHOICES.map((choice) => (
        <View key={choice} style={styles.row}>
          <CheckBox accessibilityLabel={choice} />
          <Text style={[textStyles.text, styles.text]}>{choice}</Text>
        </View>
      ))}
      <View style={styles.row}>
        <Button text="Save" aria-label="saveBtn" style={styles.button} />
        <Button
          text="Cancel"
          aria-label="profileItem"
          kind="plain"
          onPress={() => send(ActionCreators.navBack())}
          style={styles.button}
        />
      </View>
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Look.space.s, marginTop: Look.space.m },
  text: { flex: 1 },
  button: { flex: 1 },
});
