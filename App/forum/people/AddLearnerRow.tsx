import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look, Metrics } from '../../shell/theme';
import type { ForumUserInfo } from '../../storage/records';
import { Icon } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import { fullNameOf, PersonPicture } from './PersonPicture';

type AddLearnerRowProps = { user: ForumUserInfo; isSelected: boolean; onPress: () => void };

export const AddLearnerRow = ({ user, isSelected, onPress }: AddLearnerRowProps) => (
  <Touch role="checkbox" aria-checked={isSelected} onPress={onPress} style={styles.row}>
    <PersonPicture person={user} size={60} />
    <View style={styles.texts}>
      <Text style={styles.name}>{fullNameOf(user)}</Text>
      <Text style={textStyles.small}>{user.email}</Text>
    </View>
    <View style={[styles.mark, isSelected && styles.selected]}>
      <Icon name="check" size={18} color={Colors.white} strokeWidth={3} />
    </View>
  </Touch>
);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    justifyContent: 'flex-start',
    gap: Look.space.m,
    paddingHorizontal: Metrics.marginHorizontal,
    paddingVertical: Look.space.s,
    ...Look.bottomBorder,
    outlineOffset: -2,
  },
  texts: { flex: 1, minWidth: 0 },
  name: { ...textStyles.strong, fontWeight: '700' },
  mark: {
    width: 28,
    height: 28,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#ececec',
  },
  selected: { backgroundColor: '#4564e3' },
});
