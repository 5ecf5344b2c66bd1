import { StyleSheet, Text, View } from 'react-native';
import { Look } from '../../shell/theme';
import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import { StarRating } from '../../widgets/fields/StarRating';
import { LeCardCover } from '../../widgets/LeCardCover';
import { Card } from '../../widgets/lists/Card';
import { textStyles } from '../../widgets/textStyles';
import { IconText } from './EventCard';

const { LE } = Accessors;

type Props = { course: Le; accessibilityLabel?: string; onPress: (le: Le) => void };

export function PlannerLeCard({ course, accessibilityLabel, onPress }: Props) {
  const syllabus = LE.getSyllabus(course);
  const subject = [LE.getSubject(course), LE.getGrade(course)].filter(Boolean).join(', ');
  const resources = [course.ResourcesNeeded ?? []].flat().join(', ');
  return (
    <View accessibilityLabel={accessibilityLabel}>
      <Card aria-label={LE.getName(course)} onPress={() => onPress(course)} style={styles.card}>
        <LeCardCover coverImage={LE.getCoverImage(course)} />
        <View style={styles.texts}>
          <Text style={textStyles.title} numberOfLines={2}>
            {LE.getName(course)}
          </Text>
          {!!course.City && <IconText icon="map-pin" text={course.City} />}
          <Text style={textStyles.small}>{syllabus ? `${subject} (${syllabus})` : subject}</Text>
          {!!course.SyllabusCoverage && (
            <Text style={textStyles.small} numberOfLines={2}>
              {course.SyllabusCoverage}
            </Text>
          )}
          {!!resources && (
            <Text style={textStyles.small} numberOfLines={1}>
              Resources Needed: {resources}
            </Text>
          )}
          <Text style={textStyles.small}>Duration: {LE.getDuration(course)}</Text>
          <View style={styles.rating}>
            <StarRating disabled rating={course.Rating ?? 0} starSize={20} starColor={STAR_COLOR} />
            <Text style={textStyles.small}>(Your Rating)</Text>
          </View>
          <Text style={textStyles.small}>{course.AuthorName}</Text>
        </View>
      </Card>
    </View>
  );
}

const STAR_COLOR = '#E0A100';

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'flex-start', gap: Look.space.m },
  texts: { flex: 1, minWidth: 0, gap: Look.space.xs },
  rating: { flexDirection: 'row', alignItems: 'center', gap: Look.space.s },
});
