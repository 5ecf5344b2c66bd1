import DateTimePicker, { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import { format } from 'date-fns/format';
import { useState } from 'react';
import { Keyboard, StyleSheet, Text, View } from 'react-native';
import { isIos } from '../platform/device';
import { Colors, Metrics } from '../shell/theme';
import { DialogCard } from './DialogCard';
import { fieldStyles } from './FormTextInput';
import { Icon } from './Icon';
import { Layer } from './Layer';
import { Touch } from './Touch';
import { textStyles } from './textStyles';

export type DateFieldProps = {
  placeholder: string;
  value: Date | null;
  /** A time leaves the day of `value`, or today, as it is. */
  mode?: 'date' | 'time';
  /** The first and the last day that can be chosen. */
  min?: Date;
  max?: Date;
  disabled?: boolean;
  onChange: (date: Date) => void;
};

const SHOWN = { date: 'dd MMM yyyy', time: 'h:mm a' };

export function DateField({
  placeholder,
  value,
  mode = 'date',
  min,
  max,
  disabled,
  onChange,
}: DateFieldProps) {
  const [picked, setPicked] = useState<Date | null>(null);
  const close = () => setPicked(null);
  const open = () => {
    Keyboard.dismiss();
    const first = value ?? (mode === 'date' ? max : undefined) ?? new Date();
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
  const shown = value ? format(value, SHOWN[mode]) : '';
  return (
    <>
      <Touch
        aria-label={`${placeholder} ${shown}`.trim()}
        onPress={open}
        disabled={disabled}
        style={styles.field}
      >
        <View style={[fieldStyles.box, styles.box]}>
          <Text style={[textStyles.text, styles.text, !value && styles.empty]}>
            {shown || placeholder}
          </Text>
          <Icon name={mode === 'date' ? 'calendar-days' : 'clock'} color={Colors.textSecondary} />
        </View>
      </Touch>
      <Layer isOpen={!!picked} place="middle" onClose={close}>
        <DialogCard
          title={placeholder}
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
              onChange={(_, date) => date && setPicked(date)}
            />
          )}
        </DialogCard>
      </Layer>
    </>
  );
}

const styles = StyleSheet.create({
  field: { alignItems: 'stretch', marginBottom: Metrics.formMargin },
  box: { paddingHorizontal: Metrics.formMargin },
  text: { flex: 1 },
  empty: { color: '#888888' },
});
