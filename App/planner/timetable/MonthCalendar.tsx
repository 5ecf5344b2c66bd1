import { UTCDateMini as UTCDate } from '@date-fns/utc/date/mini';
import { addDays } from 'date-fns/addDays';
import { addMonths } from 'date-fns/addMonths';
import { format } from 'date-fns/format';
import { getDaysInMonth } from 'date-fns/getDaysInMonth';
import { startOfMonth } from 'date-fns/startOfMonth';
import { StyleSheet, Text, View } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Look } from '../../shell/theme';
import { Icon } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';

type Props = {
  /** The selected day, "YYYY-MM-DD". The calendar shows the month of this day. */
  selectedDay: string;
  /** Days with timetable entries, by "YYYY-MM-DD". The calendar marks them with a dot. */
  markedDays: Readonly<Record<string, unknown>>;
  onSelectDay: (day: string) => void;
  /**
   * Called when the user changes the month. `day` is today in the current month, and the first day in any other month.
   */
  onChangeMonth: (day: string) => void;
};

const CALENDAR_HEIGHT = 360;

const DAY_FORMAT = 'yyyy-MM-dd';
const WEEKDAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];

/** Returns the weeks of the month, from Monday to Sunday. Days of other months are null. */
function weeksOf(firstDay: Date): (Date | null)[][] {
  const leadingEmptyDays = (firstDay.getDay() + 6) % 7;
  const days = getDaysInMonth(firstDay);
  return Array.from({ length: Math.ceil((leadingEmptyDays + days) / 7) }, (_, week) =>
    WEEKDAYS.map((_name, weekday) => {
      const dayIndex = week * 7 + weekday - leadingEmptyDays;
      return dayIndex >= 0 && dayIndex < days ? addDays(firstDay, dayIndex) : null;
    }),
  );
}

export function MonthCalendar({ selectedDay, markedDays, onSelectDay, onChangeMonth }: Props) {
  const firstDay = startOfMonth(new UTCDate(selectedDay));
  const today = useRead(StoreSelectors.getToday);
  const changeMonth = (months: number) => {
    const next = format(addMonths(firstDay, months), DAY_FORMAT);
    onChangeMonth(today.startsWith(next.slice(0, 7)) ? today : next);
  };
  return (
    <View style={styles.calendar}>
      <View style={styles.head}>
        <Touch aria-label="Previous month" onPress={() => changeMonth(-1)}>
          <Icon name="chevron-left" size={24} />
        </Touch>
        <Text role="heading" aria-level={2} aria-live="polite" style={styles.month}>
          {format(firstDay, 'MMMM yyyy')}
        </Text>
        <Touch aria-label="Next month" onPress={() => changeMonth(1)}>
          <Icon name="chevron-right" size={24} />
        </Touch>
      </View>
      <View style={styles.week} aria-hidden>
        {WEEKDAYS.map((name) => (
          <Text key={name} style={styles.weekday} maxFontSizeMultiplier={1.3}>
            {name}
          </Text>
        ))}
      </View>
      {weeksOf(firstDay).map((week, row) => (
        <View key={row} style={styles.week}>
          {week.map((date, column) => {
            if (!date) return <View key={column} style={styles.cell} />;
            const day = format(date, DAY_FORMAT);
            return (
              <Day
                key={column}
                date={date}
                isSelected={day === selectedDay}
                isToday={day === today}
                isMarked={day in markedDays}
                onPress={() => onSelectDay(day)}
              />
            );
          })}
        </View>
      ))}
    </View>
  );
}

type DayProps = {
  date: Date;
  isSelected: boolean;
  isToday: boolean;
  isMarked: boolean;
  onPress: () => void;
};

function Day({ date, isSelected, isToday, isMarked, onPress }: DayProps) {
  const labelParts = [
    format(date, 'EEEE, d MMMM yyyy'),
    isToday && 'today',
    isMarked && 'has entries',
  ].filter(Boolean);
  return (
    <Touch
      aria-label={labelParts.join(', ')}
      aria-pressed={isSelected}
      onPress={onPress}
      style={styles.cell}
    >
      {({ isPressed, isHovered }) => (
        <View
          style={[
            styles.disc,
            (isPressed || isHovered) && { backgroundColor: Look.tintBlue },
            isSelected && { backgroundColor: Colors.blue },
          ]}
        >
          <Text
            maxFontSizeMultiplier={1.3}
            style={[
              textStyles.text,
              isToday && styles.today,
              isSelected && { color: Colors.white, fontWeight: '600' },
            ]}
          >
            {date.getDate()}
          </Text>
          {isMarked && !isSelected && <View style={styles.dot} />}
        </View>
      )}
    </Touch>
  );
}

const styles = StyleSheet.create({
  // Fixed height for six weeks, so that the content below doesn't jump when the month changes.
  calendar: {
    height: CALENDAR_HEIGHT,
    paddingVertical: Look.space.s,
    // Don't use a larger padding: on the narrowest phones, seven days of 44 points just fit.
    paddingHorizontal: Look.space.xs,
    backgroundColor: Colors.white,
  },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  month: { ...textStyles.heading, flexShrink: 1 },
  week: { flexDirection: 'row' },
  weekday: { ...textStyles.small, flex: 1, textAlign: 'center', paddingBottom: Look.space.xs },
  // Overrides the minimum width of `Touch`: in a window narrower than 316 points, the weekend would be cut off.
  cell: { flex: 1, minWidth: 0, height: Look.minTouchSize },
  disc: {
    width: 40,
    maxWidth: '100%',
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
  },
  today: { color: Colors.skyBlue, fontWeight: '700' },
  dot: {
    position: 'absolute',
    bottom: 4,
    width: 5,
    height: 5,
    borderRadius: 3,
    backgroundColor: Colors.skyBlue,
  },
});
