import { StyleSheet, Text, View } from 'react-native';
import { Look } from '../../shell/theme';
import { Icon } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import { EventCard, IconText } from '../days/EventCard';
import { PlanItemIcon } from '../days/PlanItemIcon';
import { formatTimeSpan } from '../formatTime';

type Props = {
  /** The formatted start time, for example "8:30 AM". */
  time: string;
  endTime?: string;
  subject?: string;
  room?: string;
  hubName?: string;
  leId?: number;
  leName?: string;
  accessibilityLabel?: string;
  onPress: () => void;
};

export function TimetableClassRow(props: Props) {
  const { time, endTime, subject, room, hubName = '', leId, leName = '', onPress } = props;
  return (
    <EventCard
      icon="lmsTimetable"
      title={hubName}
      time={formatTimeSpan(time, endTime)}
      accessibilityLabel={props.accessibilityLabel}
      details={
        (room || subject) && (
          <View style={styles.facts}>
            {!!room && <IconText icon="map-pin" text={room} />}
            {!!subject && <IconText icon="file-text" text={subject} />}
          </View>
        )
      }
    >
      {!!leId && (
        <Touch onPress={onPress} style={styles.lesson}>
          <PlanItemIcon icon="learning-exp" size="small" />
          <Text style={styles.name}>{leName}</Text>
          <Icon name="chevron-right" color={Look.iconColor} />
        </Touch>
      )}
    </EventCard>
  );
}

const styles = StyleSheet.create({
  facts: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: Look.space.l,
    rowGap: Look.space.xs,
    paddingLeft: 53,
    paddingRight: Look.space.l,
    paddingBottom: Look.space.m,
  },
  lesson: {
    flexDirection: 'row',
    justifyContent: 'flex-start',
    gap: Look.space.m,
    paddingHorizontal: Look.space.m,
    borderRadius: Look.radius.step,
    backgroundColor: Look.tintBlue,
  },
  name: { ...textStyles.strong, flex: 1 },
});
