import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Icon } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';
import { Colors, Metrics } from '../theme';

const COMPACT_BELOW_WINDOW_HEIGHT = 550;

type Props = {
  text: string;
  onPress?: () => void;
  /** Label for automated tests. Screen readers read `text`. */
  accessibilityLabel?: string;
  isSubmenuButton?: boolean;
  isBackButton?: boolean;
};

export function SideMenuItem({
  text,
  onPress,
  accessibilityLabel = text,
  isSubmenuButton = false,
  isBackButton = false,
}: Props) {
  const marginVertical =
    useWindowDimensions().height < COMPACT_BELOW_WINDOW_HEIGHT ? 7 : Metrics.baseMargin;
  return (
    <View accessibilityLabel={accessibilityLabel} testID={accessibilityLabel}>
      <Touch onPress={onPress} style={[styles.row, isBackButton && styles.bottomBorder]}>
        {isBackButton && <Icon name="chevron-left" size={22} color={Colors.white} />}
        <Text style={[styles.text, { marginVertical }]}>{text}</Text>
        {isSubmenuButton && <Icon name="chevron-right" size={22} color={Colors.white} />}
      </Touch>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    justifyContent: 'flex-start',
    gap: Metrics.smallMargin,
    paddingHorizontal: 20,
    // The focus ring is white, because the default blue is hardly visible on the menu's background.
    outlineColor: Colors.white,
    outlineOffset: -4,
  },
  bottomBorder: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: Colors.grey },
  text: {
    flexGrow: 1,
    flexShrink: 1,
    fontSize: 16,
    lineHeight: 24,
    fontWeight: '600',
    color: Colors.white,
  },
});
