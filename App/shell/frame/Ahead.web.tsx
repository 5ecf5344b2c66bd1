import { Activity } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import type { AheadProps } from './Ahead';

/**
 * Renders a page in advance, invisibly. With `mayRun`, its effects run, too: lists render no rows until they know their
 * size, and the rows are most of the work.
 */
export const Ahead = ({ isShown, mayRun, children }: AheadProps) => (
  <View style={[styles.all, !isShown && styles.unseen]}>
    <Activity mode={isShown || mayRun ? 'visible' : 'hidden'}>{children}</Activity>
  </View>
);

const styles = StyleSheet.create<Record<string, ViewStyle & { visibility?: 'hidden' }>>({
  all: { ...StyleSheet.absoluteFill },
  unseen: { visibility: 'hidden' },
});
