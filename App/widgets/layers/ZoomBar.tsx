import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { Colors, Look } from '../../shell/theme';
import { Icon, type IconName } from '../Icon';
import { Touch } from '../Touch';

const ZOOM_STEPS = [1, 1.5, 2, 3, 4] as const;

/**
 * Zooms in steps, for devices without pinch to zoom. `enlarge` is undefined at the largest step, `reduce` at the
 * smallest.
 */
export function useZoom() {
  const [stepIndex, setStepIndex] = useState(0);
  return {
    zoom: ZOOM_STEPS[stepIndex] ?? 1,
    enlarge: stepIndex < ZOOM_STEPS.length - 1 ? () => setStepIndex(stepIndex + 1) : undefined,
    reduce: stepIndex > 0 ? () => setStepIndex(stepIndex - 1) : undefined,
  };
}

type ZoomBarProps = Pick<ReturnType<typeof useZoom>, 'enlarge' | 'reduce'> & {
  /** Without `onClose`, there is no close button, and the bar is at the bottom of the page instead of the top. */
  onClose?: () => void;
};

export function ZoomBar({ enlarge, reduce, onClose }: ZoomBarProps) {
  const { top } = useScreenInsets();
  return (
    <View style={[styles.bar, onClose ? { top: top + Look.space.m } : { bottom: Look.space.m }]}>
      <ZoomButton icon="zoom-out" name="Smaller" onPress={reduce} />
      <ZoomButton icon="zoom-in" name="Larger" onPress={enlarge} />
      {onClose && <ZoomButton icon="x" name="Close" onPress={onClose} />}
    </View>
  );
}

type ZoomButtonProps = { icon: IconName; name: string; onPress?: () => void };
const ZoomButton = ({ icon, name, onPress }: ZoomButtonProps) => (
  <Touch aria-label={name} disabled={!onPress} onPress={onPress} style={styles.press}>
    <Icon name={icon} size={24} color={onPress ? Colors.white : Look.iconColor} />
  </Touch>
);

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    right: Look.space.s,
    flexDirection: 'row',
    borderRadius: Look.minTouchSize / 2,
    backgroundColor: 'rgba(0,0,0,0.7)',
  },
  press: { borderRadius: Look.minTouchSize / 2 },
});
