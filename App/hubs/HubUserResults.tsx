import { StyleSheet, View } from 'react-native';
import { Metrics } from '../shell/theme';
import { Accessors } from '../storage/Accessors';
import type { User } from '../storage/records';
import { HubRow } from './HubRow';

type HubUserResultsProps = { users: User[]; onPress: (user: User) => void };

/** Whom a search has found, from edge to edge of the form around it. */
export const HubUserResults = ({ users, onPress }: HubUserResultsProps) => (
  <View style={styles.list}>
    {users.map((user) => (
      <HubRow
        key={user.Id}
        title={Accessors.User.getFullName(user)}
        text={user.Email ?? ''}
        onPress={() => onPress(user)}
      />
    ))}
  </View>
);

const styles = StyleSheet.create({ list: { marginHorizontal: -Metrics.marginHorizontal } });
