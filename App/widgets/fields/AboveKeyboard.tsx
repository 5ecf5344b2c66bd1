import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useScreenInsets } from '../../platform/page/screenInsets';

type Props = { style?: StyleProp<ViewStyle>; children: ReactNode };

/** Keeps the bottom of a page, e.g. a text field or a button, above the keyboard. */
export const AboveKeyboard = ({ style, children }: Props) => (
  <View style={[{ flex: 1, paddingBottom: useScreenInsets().keyboard }, style]}>{children}</View>
);
