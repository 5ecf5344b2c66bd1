import DateTimePicker, { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import { addDays } from 'date-fns/addDays';
import { format } from 'date-fns/format';
import { type Ref, useImperativeHandle, useState } from 'react';
import { Keyboard, StyleSheet } from 'react-native';
import { isIos } from '../../platform/device';
import { DialogCard } from '../layers/DialogCard';
import { Layer } from '../layers/Layer';
import { PickerField } from './PickerField';

export type DateFieldProps = {
  label: string;
  value: Date | null;
  /** A time leaves the day of `value` as it is. */
  mode?: 'date' | 'time';
  /** How the day is written, where that is not left to the field. */
  pattern?: string;
  /** The first and the last day that can be chosen. */
  min?: Date;
  max?: Date;
  /** So many days after today the calendar opens, as long as nothing is chosen. */
  daysAhead?: number;
  disabled?: boolean;
  /** Marks the field where one sentence below the form says what is wrong. */
  isWrong?: boolean;
  onChange: (date: Date) => void;
  ref?: Ref<{ focus: () => void }>;
};

const SHOWN = { date: 'dd-MM-yyyy, EEE', time: 'h:mm a' };
const EMPTY = { date: 'DD-MM-YYYY', time: '--:--' };

export function DateField({
  label,
  value,
  mode = 'date',
  pattern = SHOWN[mode],
  min,
  max,
  daysAhead = 0,
  disabled,
  isWrong,
  onChange,
  ref,
}: DateFieldProps) {
  const [picked, setPicked] = useState<Date | null>(null);
  // Nothing is typed here: the keyboard goes, and the field can be seen.
  useImperativeHandle(ref, () => ({ focus: () => Keyboard.dismiss() }), []);
  const close = () => setPicked(null);
  const open = () => {
    Keyboard.dismiss();
    const now = new Date();
    // Today may be without one of its hours, when the clocks change.
    const clock = new Date(2000, 0, 1, now.getHours(), now.getMinutes());
    const first = value ?? (mode === 'date' ? (max ?? addDays(now, daysAhead)) : clock);
    if (isIos) setPicked(first);
    else {
      DateTimePickerAndroid.open({
        value: first,
        minimumDate: min,
        maximumDate: max,
        mode,
        onChange: ({ type }, date) => {
          if (type === 'set' && date) onChange(date);
        },
      });
    }
  };
  const shown = value ? format(value, pattern) : '';
  return (
    <>
      <PickerField
        label={label}
        placeholder={EMPTY[mode]}
        text={shown}
        // Nobody wants to hear the pattern.
        aria-label={`${label} ${shown}`.trim()}
        icon={mode === 'date' ? 'calendar-days' : 'clock'}
        disabled={disabled}
        isWrong={isWrong}
        onPress={open}
      />
      <Layer isOpen={!!picked} place="middle" onClose={close}>
        <DialogCard
          title={label}
          buttons={[
            { text: 'Cancel', kind: 'plain', onPress: close },
            {
              text: 'Confirm',
              onPress: () => {
                if (picked) onChange(picked);
                close();
              },
            },
          ]}
        >
          {picked && (
            <DateTimePicker
              value={picked}
              minimumDate={min}
              maximumDate={max}
              mode={mode}
              display={mode === 'date' ? 'inline' : 'spinner'}
              themeVariant="light"
              style={styles.picker}
              onChange={(_, date) => date && setPicked(date)}
            />
          )}
        </DialogCard>
      </Layer>
    </>
  );
}

// It has a width of its own, whatever the room: on a small iPhone its last column would be cut off.
const styles = StyleSheet.create({ picker: { alignSelf: 'center', maxWidth: '100%' } });
