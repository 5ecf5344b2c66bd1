import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useEdges } from '../../platform/page/edges';

type Props = { style?: StyleProp<ViewStyle>; children: ReactNode };

/** Around a page with a field or a button at its foot, which the keyboard would cover. */
export const AboveKeyboard = ({ style, children }: Props) => (
  <View style={[{ flex: 1, paddingBottom: useEdges().keyboard }, style]}>{children}</View>
);
