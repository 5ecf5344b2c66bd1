import { RefreshControl } from 'react-native';
import { Colors } from '../../shell/theme';

export type PullToRefreshProps = {
  refreshing: boolean;
  onRefresh: () => void;
  /** Of a list whose newest stands at its foot: there it is pulled up. */
  isAtFoot?: boolean;
};

/** `<FlatList refreshControl={<PullToRefresh refreshing={isLoading} onRefresh={load} />}>`, also for a `ScrollView`. */
export const PullToRefresh = (props: PullToRefreshProps) => (
  // With all its props: Android puts the list itself in here.
  <RefreshControl {...props} colors={[Colors.darkBlue]} tintColor={Colors.darkBlue} />
);
