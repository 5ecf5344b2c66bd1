import { RefreshControl } from 'react-native';
import { Colors } from '../shell/theme';

export type PullToRefreshProps = { refreshing: boolean; onRefresh: () => void };

/** `<FlatList refreshControl={<PullToRefresh refreshing={isLoading} onRefresh={load} />}>`, also for a `ScrollView`. */
export const PullToRefresh = (props: PullToRefreshProps) => (
  <RefreshControl {...props} colors={[Colors.darkBlue]} tintColor={Colors.darkBlue} />
);
