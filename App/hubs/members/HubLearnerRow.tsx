import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { Accessors } from '../../storage/Accessors';
import type { HubUser } from '../../storage/records';
import { Icon } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import { HubUserAvatar } from './HubUserAvatar';

const { getFullName, getProfilePicture } = Accessors.HubUser;

type HubLearnerRowProps = {
  learner: HubUser;
  selected: boolean;
  onSelect: (learner: HubUser, isSelected: boolean) => void;
};

export const HubLearnerRow = memo(({ learner, selected, onSelect }: HubLearnerRowProps) => (
  <View style={styles.row}>
    <Touch
      role="checkbox"
      aria-checked={selected}
      aria-label={`Select ${getFullName(learner)}`}
      onPress={() => onSelect(learner, !selected)}
      style={styles.picture}
    >
      {selected ? (
        <View style={styles.mark}>
          <Icon name="check" size={24} color={Colors.white} strokeWidth={2.5} />
        </View>
      ) : (
        <HubUserAvatar imageURL={getProfilePicture(learner)} />
      )}
    </Touch>
    <View style={styles.texts}>
      <Text numberOfLines={1} style={textStyles.strong}>
        {getFullName(learner)}
      </Text>
      <Text numberOfLines={1} style={textStyles.small}>
        {learner.Email}
      </Text>
    </View>
  </View>
));

const styles = StyleSheet.create({
  row: {
    minHeight: 55,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.m,
    paddingHorizontal: Look.space.l,
  },
  picture: { borderRadius: 22 },
  mark: {
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.skyBlue,
  },
  texts: { flex: 1, minWidth: 0 },
});
