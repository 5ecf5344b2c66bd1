import { Activity } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import type { PrerenderedProps } from './Prerendered';

/**
 * Renders a page in advance, invisibly. With `mayRunEffects`, the page's effects run, too, because lists need them to
 * measure their size. Without a size, lists render no rows, and the rows are most of the work.
 */
export const Prerendered = ({ isVisible, mayRunEffects, children }: PrerenderedProps) => (
  <View style={[styles.fill, !isVisible && styles.invisible]}>
    <Activity mode={isVisible || mayRunEffects ? 'visible' : 'hidden'}>{children}</Activity>
  </View>
);

const styles = StyleSheet.create<Record<string, ViewStyle & { visibility?: 'hidden' }>>({
  fill: { ...StyleSheet.absoluteFill },
  invisible: { visibility: 'hidden' },
});
