import { StyleSheet, Text, View } from 'react-native';
import { Look } from '../../shell/theme';
import { CheckBox } from '../../widgets/fields/CheckBox';
import { textStyles } from '../../widgets/textStyles';
import { SaveOrCancel } from './SaveOrCancel';
import { SettingsPage } from './SettingsPage';

const CHOICES = [
  'Tiro makes an announcement',
  'Someone leaves a question on my course',
  'Someone reviews my course',
  'Tiro asks me to review a course',
];

/** Not in use yet: no button opens this page, and no API saves its settings. */
export function SettingsNotificationScreen() {
  return (
    <SettingsPage isForm>
      <Text style={textStyles.text}>Send me an email when/about:</Text>
      {CHOICES.map((choice) => (
        <View key={choice} style={styles.row}>
          <CheckBox accessibilityLabel={choice} />
          <Text style={[textStyles.text, styles.text]}>{choice}</Text>
        </View>
      ))}
      <SaveOrCancel />
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Look.space.s, marginTop: Look.space.m },
  text: { flex: 1 },
});
