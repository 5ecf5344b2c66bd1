import { StyleSheet, View } from 'react-native';
import { Colors, Look } from '../../shell/theme';

/** Only the picture of a switch. The row around it is the actual control, with `role="switch"` and `aria-checked`. */
export const SwitchMark = ({ isOn, isDisabled }: { isOn: boolean; isDisabled?: boolean }) => (
  <View style={[styles.track, isOn && styles.on, isDisabled && styles.disabled]}>
    <View style={styles.knob} />
  </View>
);

const styles = StyleSheet.create({
  track: {
    width: 44,
    height: 26,
    padding: 3,
    borderRadius: Look.radius.round,
    alignItems: 'flex-start',
    backgroundColor: Look.iconColor,
  },
  on: { alignItems: 'flex-end', backgroundColor: Colors.skyBlue },
  disabled: { opacity: 0.4 },
  knob: { width: 20, height: 20, borderRadius: 10, backgroundColor: Colors.white },
});
