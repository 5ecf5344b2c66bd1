import { format } from 'date-fns/format';
import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { Colors, Images, Look } from '../shell/theme';
import { Accessors } from '../storage/Accessors';
import type { PlanEntity } from '../storage/records';
import { Icon } from '../widgets/Icon';
import { OfflineImage } from '../widgets/OfflineImage';
import { textStyles } from '../widgets/textStyles';

const { Plan } = Accessors;

export function formatDates(plan: PlanEntity) {
  const days = [Plan.getStartDate(plan), Plan.getEndDate(plan)];
  return days.flatMap((day) => (day ? format(day, 'MMM d yyyy') : [])).join(' - ');
}

type Props = {
  plan: PlanEntity;
  height: number;
  /** Maximum number of lines for the plan's name; undefined shows all of it. */
  maxNameLines?: number;
  children?: ReactNode;
};

export function PlanCover({ plan, height, maxNameLines, children }: Props) {
  return (
    <View style={[styles.cover, { minHeight: height }]}>
      <OfflineImage
        source={{ uri: Plan.getImage(plan) }}
        offlineSource={Images.DefaultCover_Itinerary}
        resizeMode="cover"
        style={styles.picture}
      />
      <Image source={Images.gradient} resizeMode="stretch" style={styles.shade} />
      <View style={styles.texts}>
        <Text
          {...(!maxNameLines && ({ role: 'heading', 'aria-level': 2 } as const))}
          style={styles.name}
          numberOfLines={maxNameLines}
        >
          {Plan.getName(plan)}
        </Text>
        <View style={styles.dates}>
          <Icon name="calendar" size={15} color={Colors.white} />
          <Text style={styles.date}>{formatDates(plan)}</Text>
        </View>
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // Dark background, so that the white text can be read before the image has loaded.
  cover: { justifyContent: 'flex-end', backgroundColor: '#566068', overflow: 'hidden' },
  picture: { position: 'absolute', top: 0, left: 0, width: '100%', height: '100%' },
  shade: { position: 'absolute', bottom: 0, left: 0, width: '100%', height: '100%' },
  // The padding at the top keeps the text away from the badge and the buttons in the corners.
  texts: { gap: Look.space.xs, padding: Look.space.m, paddingTop: 60 },
  name: { ...textStyles.name, ...textStyles.onPicture },
  dates: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  date: { ...textStyles.small, ...textStyles.onPicture },
});
