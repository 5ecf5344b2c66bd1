import { useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Colors, Metrics } from '../../shell/theme';
import { Icon } from '../Icon';
import { browserFieldStyle } from './browserFieldStyle';
import type { ChoiceProps } from './Choice';
import { FieldLabel, fieldStyles, PLACEHOLDER_COLOR } from './FormTextInput';

/** Uses the browser's `select`, which can be searched by typing, and works with all screen readers. */
export function Choice({
  label,
  placeholder,
  options,
  value,
  disabled,
  isWrong = false,
  onChange,
  ref,
}: ChoiceProps) {
  const select = useRef<HTMLSelectElement>(null);
  const [isFocused, setFocused] = useState(false);
  useImperativeHandle(ref, () => ({ focus: () => select.current?.focus() }), []);
  return (
    <View style={styles.field}>
      <FieldLabel text={label} />
      <View
        style={[
          fieldStyles.box,
          disabled && fieldStyles.disabled,
          isFocused && fieldStyles.focused,
          isWrong && fieldStyles.wrong,
        ]}
      >
        <select
          ref={select}
          aria-label={label ?? placeholder}
          aria-invalid={isWrong}
          value={value}
          disabled={disabled}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          onChange={({ target }) => onChange(target.value)}
          style={{
            ...browserFieldStyle,
            paddingRight: 40,
            color: value ? 'black' : PLACEHOLDER_COLOR,
          }}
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
    </View>
  );
}

const styles = StyleSheet.create({
  field: { marginBottom: Metrics.formMargin },
  icon: { position: 'absolute', right: Metrics.formMargin, pointerEvents: 'none' },
});
