import { format } from 'date-fns/format';
import { type CSSProperties, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Fonts, Metrics } from '../shell/theme';
import type { DateFieldProps } from './DateField';
import { fieldStyles } from './FormTextInput';
import { textStyles } from './textStyles';

const DAY = 'yyyy-MM-dd';

/** The browser's own field: a day long ago is typed faster than found in a calendar. */
export function DateField({ placeholder, value, max, onChange }: DateFieldProps) {
  const [isFocused, setFocused] = useState(false);
  const isEmpty = !value && !isFocused;
  return (
    <View style={[fieldStyles.box, styles.field, isFocused && fieldStyles.focused]}>
      {isEmpty && <Text style={[textStyles.text, styles.placeholder]}>{placeholder}</Text>}
      <input
        type="date"
        aria-label={placeholder}
        defaultValue={value ? format(value, DAY) : undefined}
        max={max && format(max, DAY)}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        onChange={({ target }) => {
          // Noon: in UTC it is still the same day, nearly everywhere.
          const date = new Date(`${target.value}T12:00`);
          if (target.validity.valid && !Number.isNaN(date.getTime())) onChange(date);
        }}
        style={{ ...input, color: isEmpty ? 'transparent' : 'black' }}
      />
    </View>
  );
}

const input: CSSProperties = {
  flex: 1,
  minWidth: 0,
  minHeight: 42,
  padding: `0 ${Metrics.formMargin}px`,
  border: 0,
  outline: 0,
  background: 'transparent',
  fontFamily: 'inherit',
  fontSize: Fonts.size.input,
};

const styles = StyleSheet.create({
  field: { marginBottom: Metrics.formMargin },
  placeholder: {
    position: 'absolute',
    left: Metrics.formMargin,
    color: '#888888',
    pointerEvents: 'none',
  },
});
