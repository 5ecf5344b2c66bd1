import { StyleSheet, Text } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Look, Metrics } from '../../shell/theme';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import { isAdvancedFilterSet } from './filterLibraryList';

/** Shown while the advanced filter is set. Pressing it clears the filter. */
export function FilterNotice({ onCleared }: { onCleared?: () => void }) {
  const send = useSend();
  const filter = useRead(StoreSelectors.getUiLeLibraryFilters);
  if (!isAdvancedFilterSet(filter)) return null;
  const clear = () => {
    send(ActionCreators.uiLeLibraryClearFilter());
    onCleared?.();
  };
  return (
    <Touch onPress={clear} style={styles.notice}>
      <Text style={styles.filtered}>Filtered Result</Text>
      <Text style={styles.clear}>Press to Clear</Text>
    </Touch>
  );
}

const styles = StyleSheet.create({
  notice: { alignSelf: 'stretch', backgroundColor: Look.tintBlue },
  filtered: textStyles.strong,
  clear: {
    ...textStyles.small,
    position: 'absolute',
    right: Metrics.marginHorizontal,
    color: Colors.darkBlue,
  },
});
