import { StyleSheet, Text, View } from 'react-native';
import { Colors, Metrics } from '../shell/theme';
import { fieldStyles, PLACEHOLDER } from './FormTextInput';
import { Icon, type IconName } from './Icon';
import { Touch, type TouchProps } from './Touch';
import { textStyles } from './textStyles';

type Props = {
  placeholder: string;
  /** What was chosen; empty before. */
  text: string;
  icon: IconName;
  disabled?: boolean;
  isWrong?: boolean;
  ref?: TouchProps['ref'];
  onPress: () => void;
};

/** Looks like a text field, and opens something to choose from. */
export const PickerField = ({ placeholder, text, icon, isWrong, ...touch }: Props) => (
  <Touch aria-label={`${placeholder} ${text}`.trim()} style={styles.field} {...touch}>
    <View style={[fieldStyles.box, styles.box, isWrong && fieldStyles.wrong]}>
      <Text style={[textStyles.text, styles.text, !text && styles.empty]}>
        {text || placeholder}
      </Text>
      <Icon name={icon} color={Colors.textSecondary} />
    </View>
  </Touch>
);

const styles = StyleSheet.create({
  field: { alignItems: 'stretch', marginBottom: Metrics.formMargin },
  box: { paddingHorizontal: Metrics.formMargin },
  text: { flex: 1 },
  empty: { color: PLACEHOLDER },
});
