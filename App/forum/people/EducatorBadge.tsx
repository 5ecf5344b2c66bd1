import { StyleSheet, Text } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { textStyles } from '../../widgets/textStyles';

const EDUCATOR_ROLES = [
  'Educator',
  'LMSEducator',
  'LMSAccountCD',
  'LMSSchCD',
  'TiroAccountEducator',
  'TiroSchoolEducator',
  'LMSAccountDirector',
];

export const isPostByEducator = (post: { role?: { roleName?: string } } | undefined) =>
  EDUCATOR_ROLES.includes(post?.role?.roleName ?? '');

export const EducatorBadge = () => <Text style={styles.badge}>Educator</Text>;

const styles = StyleSheet.create({
  badge: {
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
