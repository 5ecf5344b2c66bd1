import { StyleSheet, Text, View } from 'react-native';
import { Look } from '../../shell/theme';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';

type RestoredDraftNoticeProps = { text?: string; buttonText?: string; onPress: () => void };

/**
 * Shown above a form for which there is an unsaved draft. By default, the form contains the draft, and the button
 * discards it.
 */
export const RestoredDraftNotice = ({
  text = 'You had not saved this yet.',
  buttonText = 'Discard',
  onPress,
}: RestoredDraftNoticeProps) => (
  <View role="status" style={styles.note}>
    <Text style={[textStyles.text, styles.text]}>{text}</Text>
    <Touch onPress={onPress} style={styles.button}>
      <Text style={[textStyles.strong, { color: Look.warningColor }]}>{buttonText}</Text>
    </Touch>
  </View>
);

const styles = StyleSheet.create({
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    marginBottom: Look.space.m,
    paddingLeft: Look.space.m,
    borderRadius: Look.radius.card,
    backgroundColor: Look.tintAmber,
  },
  text: { flex: 1 },
  button: { paddingHorizontal: Look.space.m },
});
