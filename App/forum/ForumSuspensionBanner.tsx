import { format } from 'date-fns/format';
import { StyleSheet, Text } from 'react-native';
import { Colors, Look } from '../shell/theme';
import { textStyles } from '../widgets/textStyles';
import { useSuspension } from './useSuspension';

export function ForumSuspensionBanner() {
  const { endsAt, isSuspended } = useSuspension();
  if (!endsAt || !isSuspended) return null;
  return (
    <Text role="status" style={styles.bar}>
      You have been banned until {format(new Date(endsAt), 'dd/MM/yyyy h:mm:ss')} Please check
      System Admin message for more details. If you feel that you have been wrongly banned and would
      like to appeal, please contact your Educator or Admin.
    </Text>
  );
}

const styles = StyleSheet.create({
  bar: {
    ...textStyles.small,
    color: Colors.white,
    textAlign: 'center',
    paddingHorizontal: Look.space.l,
    paddingVertical: Look.space.s,
    borderTopLeftRadius: Look.radius.card,
    borderTopRightRadius: Look.radius.card,
    backgroundColor: Colors.forumThemeBlue,
  },
});
