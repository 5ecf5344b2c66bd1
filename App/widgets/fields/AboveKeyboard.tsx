import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useEdges } from '../../platform/page/edges';

type Props = { style?: StyleProp<ViewStyle>; children: ReactNode };

/** Keeps the bottom of a page, e.g. a text field or a button, above the keyboard. */
export const AboveKeyboard = ({ style, children }: Props) => (
  <View style={[{ flex: 1, paddingBottom: useEdges().keyboard }, style]}>{children}</View>
);
