import { Activity } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import type { AheadProps } from './Ahead';

/** In a browser it also runs, unseen: lists draw no rows before they have a place, and the rows are most of the work. */
export const Ahead = ({ isShown, mayRun, children }: AheadProps) => (
  <View style={[styles.all, !isShown && styles.unseen]}>
    <Activity mode={isShown || mayRun ? 'visible' : 'hidden'}>{children}</Activity>
  </View>
);

const styles = StyleSheet.create<Record<string, ViewStyle & { visibility?: 'hidden' }>>({
  all: { ...StyleSheet.absoluteFill },
  unseen: { visibility: 'hidden' },
});
