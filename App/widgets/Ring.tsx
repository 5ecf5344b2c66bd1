import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Colors } from '../shell/theme';
import { Arc } from './Arc';

type RingProps = {
  size: number;
  /** From 0 to 1. */
  progress: number;
  thickness?: number;
  children?: ReactNode;
};

/** Progress ring. It is hidden from screen readers, so the label of the parent has to contain the progress. */
export const Ring = ({ size, progress, thickness = 3, children }: RingProps) => (
  <View style={[styles.ring, { width: size, height: size }]} aria-hidden>
    <View style={StyleSheet.absoluteFill}>
      <Arc size={size} thickness={thickness} color={Colors.backgroundDark} fraction={1} />
    </View>
    <View style={StyleSheet.absoluteFill}>
      <Arc
        size={size}
        thickness={thickness}
        color={Colors.skyBlue}
        fraction={Math.min(1, Math.max(0, progress))}
      />
    </View>
    {children}
  </View>
);

const styles = StyleSheet.create({
  ring: { flexShrink: 0, alignItems: 'center', justifyContent: 'center' },
});
