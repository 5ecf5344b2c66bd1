import { type StyleProp, View, type ViewStyle } from 'react-native';
import { Spinner } from './Spinner';

type BusyIndicatorProps = { isBusy: boolean; style?: StyleProp<ViewStyle> };

export function BusyIndicator({ isBusy, style }: BusyIndicatorProps) {
  if (!isBusy) return null;
  return (
    <View style={style}>
      <Spinner />
    </View>
  );
}
