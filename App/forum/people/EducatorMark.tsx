import { StyleSheet, Text } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { textStyles } from '../../widgets/textStyles';

const EDUCATORS = [
  'Educator',
  'LMSEducator',
  'LMSAccountCD',
  'LMSSchCD',
  'TiroAccountEducator',
  'TiroSchoolEducator',
  'LMSAccountDirector',
];

export const isEducatorsPost = (post: { role?: { roleName?: string } } | undefined) =>
  EDUCATORS.includes(post?.role?.roleName ?? '');

export const EducatorMark = () => <Text style={styles.mark}>Educator</Text>;

const styles = StyleSheet.create({
  mark: {
    ...textStyles.small,
    color: Colors.textPrimary,
    paddingHorizontal: Look.space.s,
    paddingVertical: 1,
    borderRadius: Look.radius.round,
    borderWidth: 1,
    borderColor: Colors.forumThemeBlue,
    backgroundColor: Colors.white,
  },
});
