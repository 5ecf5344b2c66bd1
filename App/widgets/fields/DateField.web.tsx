import { format } from 'date-fns/format';
import { useEffect, useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Metrics } from '../../shell/theme';
import { textStyles } from '../textStyles';
import { browserField } from './browserField';
import type { DateFieldProps } from './DateField';
import { FieldError, FieldLabel, fieldStyles, PLACEHOLDER } from './FormTextInput';

const WRITTEN = { date: 'yyyy-MM-dd', time: 'HH:mm' };
/** While a year is being typed the field holds the year 2, then 20, then 201. */
const FIRST_DAY = '1900-01-01';

/** Today may be without one of its hours, when the clocks change. */
const ANY_DAY = new Date(2000, 0, 1);

function read(text: string, mode: 'date' | 'time', value: Date | null) {
  // Noon: in UTC it is still the same day, nearly everywhere.
  if (mode === 'date') return new Date(`${text}T12:00`);
  const [hour = 0, minute = 0] = text.split(':').map(Number);
  const date = new Date(value ?? ANY_DAY);
  date.setHours(hour, minute, 0, 0);
  return date;
}

const shown = (text: string) => format(new Date(`${text}T12:00`), 'd MMM yyyy');

/** The browser's own field: a day long ago is typed faster than found in a calendar. */
export function DateField({
  label,
  value,
  mode = 'date',
  pattern,
  min,
  max,
  disabled,
  isWrong = false,
  onChange,
  ref,
}: DateFieldProps) {
  const input = useRef<HTMLInputElement>(null);
  const [isFocused, setFocused] = useState(false);
  const [refusal, setRefusal] = useState('');
  const written = value ? format(value, WRITTEN[mode]) : '';
  const first = min ? format(min, WRITTEN.date) : FIRST_DAY;
  const last = max && format(max, WRITTEN.date);
  /** Why a day cannot be chosen. */
  const refuse = (text: string) => {
    if (mode === 'time' || text === '') return '';
    if (text < first) return `Choose ${shown(first)} or later.`;
    return last && text > last ? `Choose ${shown(last)} or earlier.` : '';
  };
  /** Over the browser's own way to write it, which comes back for whoever types. */
  const day = pattern && value && !isFocused ? format(value, pattern) : '';
  let color = value || isFocused ? 'black' : PLACEHOLDER;
  if (disabled) color = Colors.textSecondary;
  useImperativeHandle(ref, () => ({ focus: () => input.current?.focus() }), []);
  // It keeps what was typed into it, also when the form has another value by now.
  useEffect(() => {
    if (input.current && input.current.value !== written) input.current.value = written;
  }, [written]);
  return (
    <View style={styles.field}>
      <FieldLabel text={label} />
      <View
        style={[
          fieldStyles.box,
          disabled && fieldStyles.disabled,
          isFocused && fieldStyles.focused,
          (isWrong || refusal !== '') && fieldStyles.wrong,
        ]}
      >
        <input
          ref={input}
          type={mode}
          aria-label={label}
          aria-invalid={isWrong || refusal !== ''}
          defaultValue={written}
          min={mode === 'date' ? first : undefined}
          max={mode === 'date' ? last : undefined}
          disabled={disabled}
          onFocus={() => setFocused(true)}
          onBlur={({ target }) => {
            setFocused(false);
            setRefusal(refuse(target.value));
            // What was left half typed, or is out of bounds, was never taken.
            target.value = written;
          }}
          onChange={({ target: { value: text } }) => {
            if (text === '' || refuse(text)) return;
            setRefusal('');
            onChange(read(text, mode, value));
          }}
          style={{ ...browserField, color: day ? 'transparent' : color }}
        />
        {day !== '' && (
          <Text aria-hidden style={[styles.day, { color }]}>
            {day}
          </Text>
        )}
      </View>
      {refusal !== '' && <FieldError text={refusal} />}
    </View>
  );
}

const styles = StyleSheet.create({
  field: { marginBottom: Metrics.formMargin },
  day: {
    ...textStyles.text,
    position: 'absolute',
    left: Metrics.formMargin,
    pointerEvents: 'none',
  },
});
