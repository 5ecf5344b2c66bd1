import type { RefObject } from 'react';
import type { View } from 'react-native';

/** On phones the screen reader is led by `accessibilityViewIsModal` alone. */
export function useMenuFocus(
  _menu: RefObject<View | null>,
  _open: boolean,
  _close: () => void,
) {}
