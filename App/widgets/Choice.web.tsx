import { type CSSProperties, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Colors, Fonts, Metrics } from '../shell/theme';
import type { ChoiceProps } from './Choice';
import { fieldStyles } from './FormTextInput';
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
        style={{ ...select, color: value ? 'black' : '#888888' }}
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

const select: CSSProperties = {
  flex: 1,
  minWidth: 0,
  minHeight: 42,
  padding: `0 40px 0 ${Metrics.formMargin}px`,
  border: 0,
  outline: 0,
  appearance: 'none',
  background: 'transparent',
  fontFamily: 'inherit',
  fontSize: Fonts.size.input,
};

const styles = StyleSheet.create({
  field: { marginBottom: Metrics.formMargin },
  icon: { position: 'absolute', right: Metrics.formMargin, pointerEvents: 'none' },
});
