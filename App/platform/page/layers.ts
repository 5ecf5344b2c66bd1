// How a dialog takes the attention of somebody who does not point at it: on phones, the screen reader.
import type { ComponentRef } from 'react';
import { AccessibilityInfo, type View } from 'react-native';

export const covered = (isCovered: boolean): object => ({
  accessibilityElementsHidden: isCovered,
  importantForAccessibility: isCovered ? 'no-hide-descendants' : 'auto',
});

export const takesNoFocus = {};

export const rememberFocus = () => () => {};

export function moveFocusInto(layer: ComponentRef<typeof View> | null) {
  if (layer) AccessibilityInfo.sendAccessibilityEvent(layer, 'focus');
}

/** A screen reader keeps its place by itself. */
export const keepFocus = (_place: ComponentRef<typeof View> | null) => {};

export const onEscape = (_close: () => void) => () => {};
