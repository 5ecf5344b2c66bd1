import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Colors, Metrics } from '../shell/theme';
import { browserField } from './browserField';
import type { ChoiceProps } from './Choice';
import { fieldStyles, PLACEHOLDER } from './FormTextInput';
import { Icon } from './Icon';

/** The browser's own list: typing finds an entry, and every screen reader knows it. */
export function Choice({ placeholder, options, value, onChange }: ChoiceProps) {
  const [isFocused, setFocused] = useState(false);
  return (
    <View style={[fieldStyles.box, styles.field, isFocused && fieldStyles.focused]}>
      <select
        aria-label={placeholder}
        value={value}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        onChange={({ target }) => onChange(target.value)}
        style={{ ...browserField, paddingRight: 40, color: value ? 'black' : PLACEHOLDER }}
      >
        <option value="" disabled>
          {placeholder}
        </option>
        {options.map((option) => (
          <option key={option.value} value={option.value} style={{ color: 'black' }}>
            {option.text}
          </option>
        ))}
      </select>
      <View style={styles.icon}>
        <Icon name="chevron-down" color={Colors.textSecondary} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  field: { marginBottom: Metrics.formMargin },
  icon: { position: 'absolute', right: Metrics.formMargin, pointerEvents: 'none' },
});
