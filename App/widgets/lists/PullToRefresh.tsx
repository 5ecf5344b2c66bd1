import { RefreshControl } from 'react-native';
import { Colors } from '../../shell/theme';

export type PullToRefreshProps = {
  refreshing: boolean;
  onRefresh: () => void;
  /** For a list with the newest items at the bottom: there, the user pulls up instead of down. */
  isAtBottom?: boolean;
};

/** For the prop `refreshControl` of a `FlatList` or `ScrollView`. */
export const PullToRefresh = (props: PullToRefreshProps) => (
  // Pass on all props: on Android, React Native adds the list itself as `children`.
  <RefreshControl {...props} colors={[Colors.darkBlue]} tintColor={Colors.darkBlue} />
);
