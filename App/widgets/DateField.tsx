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
  /** The latest day that can be chosen. */
  max?: Date;
  onChange: (date: Date) => void;
};

const SHOWN = 'dd MMM yyyy';

export function DateField({ placeholder, value, max, onChange }: DateFieldProps) {
  const [picked, setPicked] = useState<Date | null>(null);
  const close = () => setPicked(null);
  const open = () => {
    Keyboard.dismiss();
    const first = value ?? max ?? new Date();
    if (isIos) setPicked(first);
    else {
      DateTimePickerAndroid.open({
        value: first,
        maximumDate: max,
        mode: 'date',
        onChange: ({ type }, date) => {
          if (type === 'set' && date) onChange(date);
        },
      });
    }
  };
  const shown = value ? format(value, SHOWN) : '';
  return (
    <>
      <Touch aria-label={`${placeholder} ${shown}`.trim()} onPress={open} style={styles.field}>
        <View style={[fieldStyles.box, styles.box]}>
          <Text style={[textStyles.text, styles.text, !value && styles.empty]}>
            {shown || placeholder}
          </Text>
          <Icon name="calendar-days" color={Colors.textSecondary} />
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
              maximumDate={max}
              mode="date"
              display="inline"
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
