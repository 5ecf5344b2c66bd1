import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Look } from '../shell/theme';
import { FLOATING_ROOM } from '../widgets/FloatingButton';
import { Icon } from '../widgets/Icon';
import { PageSpinner } from '../widgets/Spinner';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';

type HubTabListProps = {
  isLoading: boolean;
  /** In place of the rows when there are none. */
  emptyText: string;
  children: ReactNode[];
};

/** A list on one of the hub's tabs; the page around it scrolls. */
export const HubTabList = ({ isLoading, emptyText, children }: HubTabListProps) => (
  <View style={styles.list}>
    {isLoading && <PageSpinner />}
    {!isLoading && (children.length > 0 ? children : <Text style={styles.empty}>{emptyText}</Text>)}
  </View>
);

type TrashButtonProps = { label: string; isGrey?: boolean; onPress: () => void };

export const TrashButton = ({ label, isGrey = false, onPress }: TrashButtonProps) => (
  <Touch aria-label={label} onPress={onPress}>
    <Icon name="trash-2" color={isGrey ? Look.icon : Look.alert} />
  </Touch>
);

const styles = StyleSheet.create({
  list: {
    width: '100%',
    maxWidth: Look.width.read,
    alignSelf: 'center',
    paddingBottom: FLOATING_ROOM,
  },
  empty: { ...textStyles.text, textAlign: 'center', padding: Look.space.xl },
});
