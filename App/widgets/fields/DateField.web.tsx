import { format } from 'date-fns/format';
import { useEffect, useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Metrics } from '../../shell/theme';
import { textStyles } from '../textStyles';
import { browserField } from './browserField';
import type { DateFieldProps } from './DateField';
import { FieldError, FieldLabel, fieldStyles, PLACEHOLDER } from './FormTextInput';

const WRITTEN = { date: 'yyyy-MM-dd', time: 'HH:mm' };
/** Earliest accepted date. While the user types the year 2015, the browser first reports the years 2, 20 and 201. */
const FIRST_DAY = '1900-01-01';

/** Date for a time without one. Not today: on a day when daylight saving time starts, one hour doesn't exist. */
const ANY_DAY = new Date(2000, 0, 1);

function read(text: string, mode: 'date' | 'time', value: Date | null) {
  // Noon, so that the date is the same in UTC for nearly all time zones.
  if (mode === 'date') return new Date(`${text}T12:00`);
  const [hour = 0, minute = 0] = text.split(':').map(Number);
  const date = new Date(value ?? ANY_DAY);
  date.setHours(hour, minute, 0, 0);
  return date;
}

const shown = (text: string) => format(new Date(`${text}T12:00`), 'd MMM yyyy');

/** Uses the browser's date input: typing a date of long ago is faster than finding it in a calendar. */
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
  /** Returns the error message for a date that is out of range, otherwise ''. */
  const refuse = (text: string) => {
    if (mode === 'time' || text === '') return '';
    if (text < first) return `Choose ${shown(first)} or later.`;
    return last && text > last ? `Choose ${shown(last)} or earlier.` : '';
  };
  /** The date in the format `pattern`, shown instead of the browser's own format; '' while the field has the focus. */
  const day = pattern && value && !isFocused ? format(value, pattern) : '';
  let color = value || isFocused ? 'black' : PLACEHOLDER;
  if (disabled) color = Colors.textSecondary;
  useImperativeHandle(ref, () => ({ focus: () => input.current?.focus() }), []);
  // The input is uncontrolled (`defaultValue`), so it has to be updated when the form sets another value.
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
            // Removes an incomplete date or one that is out of range: `onChange` was not called for it.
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
