import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look, Metrics } from '../../shell/theme';
import { Icon, type IconName } from '../Icon';
import { Touch, type TouchProps } from '../Touch';
import { textStyles } from '../textStyles';
import { FieldLabel, fieldStyles, PLACEHOLDER_COLOR } from './FormTextInput';

type Props = {
  label?: string;
  placeholder?: string;
  /** The selected value; '' if nothing is selected. */
  text: string;
  icon: IconName;
  disabled?: boolean;
  'aria-label'?: string;
  isWrong?: boolean;
  ref?: TouchProps['ref'];
  onPress: () => void;
};

/** A button that looks like a text field, and opens e.g. a list or a calendar. */
export const PickerField = ({
  label,
  placeholder = '',
  text,
  icon,
  isWrong,
  ...touchProps
}: Props) => (
  <View style={styles.field}>
    <FieldLabel text={label} />
    <Touch
      aria-label={[label, text || placeholder].join(' ').trim()}
      style={styles.touch}
      {...touchProps}
    >
      <View
        style={[
          fieldStyles.box,
          styles.box,
          touchProps.disabled && fieldStyles.disabled,
          isWrong && fieldStyles.wrong,
        ]}
      >
        <Text
          style={[textStyles.text, styles.text, { color: textColorOf(text, touchProps.disabled) }]}
        >
          {text || placeholder}
        </Text>
        <Icon name={icon} color={Colors.textSecondary} />
      </View>
    </Touch>
  </View>
);

const textColorOf = (text: string, isDisabled?: boolean | null) => {
  if (isDisabled) return Colors.textSecondary;
  return text ? Colors.textPrimary : PLACEHOLDER_COLOR;
};

const styles = StyleSheet.create({
  field: { marginBottom: Metrics.formMargin },
  touch: { alignItems: 'stretch' },
  box: { paddingHorizontal: Metrics.formMargin, paddingVertical: Look.space.s },
  text: { flex: 1 },
});
