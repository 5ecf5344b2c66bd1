import { format } from 'date-fns/format';
import { useEffect, useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Metrics } from '../../shell/theme';
import { textStyles } from '../textStyles';
import { browserFieldStyle } from './browserFieldStyle';
import type { DateFieldProps } from './DateField';
import { FieldError, FieldLabel, fieldStyles, PLACEHOLDER_COLOR } from './FormTextInput';

const INPUT_PATTERNS = { date: 'yyyy-MM-dd', time: 'HH:mm' };
/**
 * Earliest accepted date if there is no `min`. While the user types the year 2015, the browser first reports the years
 * 2, 20 and 201, which must not be accepted.
 */
const MIN_DATE = '1900-01-01';

/**
 * Date of the new value when the user types a time into an empty field. Not today: on a day when daylight saving time
 * starts, one hour doesn't exist.
 */
const DEFAULT_DATE = new Date(2000, 0, 1);

function parseInput(text: string, mode: 'date' | 'time', value: Date | null) {
  // Use noon, because its UTC date is the same day in nearly all time zones.
  if (mode === 'date') return new Date(`${text}T12:00`);
  const [hour = 0, minute = 0] = text.split(':').map(Number);
  const date = new Date(value ?? DEFAULT_DATE);
  date.setHours(hour, minute, 0, 0);
  return date;
}

const formatDate = (text: string) => format(new Date(`${text}T12:00`), 'd MMM yyyy');

/** Uses the browser's date input: typing a date of birth, for example, is faster than finding it in a calendar. */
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
  const [error, setError] = useState('');
  const inputValue = value ? format(value, INPUT_PATTERNS[mode]) : '';
  const earliest = min ? format(min, INPUT_PATTERNS.date) : MIN_DATE;
  const latest = max && format(max, INPUT_PATTERNS.date);
  /** Returns the error message for a date that is out of range, otherwise ''. */
  const validate = (text: string) => {
    if (mode === 'time' || text === '') return '';
    if (text < earliest) return `Choose ${formatDate(earliest)} or later.`;
    return latest && text > latest ? `Choose ${formatDate(latest)} or earlier.` : '';
  };
  /**
   * The date in the format `pattern`. It is shown on top of the input, whose own text is then transparent. '' if there
   * is no date or no `pattern`, and while the field has the focus.
   */
  const formattedDate = pattern && value && !isFocused ? format(value, pattern) : '';
  let color = value || isFocused ? 'black' : PLACEHOLDER_COLOR;
  if (disabled) color = Colors.textSecondary;
  useImperativeHandle(ref, () => ({ focus: () => input.current?.focus() }), []);
  // The input is uncontrolled (`defaultValue`), so it has to be updated when the form sets another value.
  useEffect(() => {
    if (input.current && input.current.value !== inputValue) input.current.value = inputValue;
  }, [inputValue]);
  return (
    <View style={styles.field}>
      <FieldLabel text={label} />
      <View
        style={[
          fieldStyles.box,
          disabled && fieldStyles.disabled,
          isFocused && fieldStyles.focused,
          (isWrong || error !== '') && fieldStyles.wrong,
        ]}
      >
        <input
          ref={input}
          type={mode}
          aria-label={label}
          aria-invalid={isWrong || error !== ''}
          defaultValue={inputValue}
          min={mode === 'date' ? earliest : undefined}
          max={mode === 'date' ? latest : undefined}
          disabled={disabled}
          onFocus={() => setFocused(true)}
          onBlur={({ target }) => {
            setFocused(false);
            setError(validate(target.value));
            // Restore the last valid value: `onChange` was not called for an incomplete date or one that is out of
            // range.
            target.value = inputValue;
          }}
          onChange={({ target: { value: text } }) => {
            if (text === '' || validate(text)) return;
            setError('');
            onChange(parseInput(text, mode, value));
          }}
          style={{ ...browserFieldStyle, color: formattedDate ? 'transparent' : color }}
        />
        {formattedDate !== '' && (
          <Text aria-hidden style={[styles.day, { color }]}>
            {formattedDate}
          </Text>
        )}
      </View>
      {error !== '' && <FieldError text={error} />}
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
