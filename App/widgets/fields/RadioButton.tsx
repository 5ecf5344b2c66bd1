import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';

type Props = { label: string; selected: boolean; onPress: () => void };

export const RadioButton = ({ label, selected, onPress }: Props) => (
  <Touch
    role="radio"
    aria-label={label}
    aria-checked={selected}
    onPress={onPress}
    style={styles.row}
  >
    <View style={[styles.ring, selected && { borderColor: Colors.skyBlue }]}>
      {selected && <View style={styles.dot} />}
    </View>
    <Text style={styles.label}>{label}</Text>
  </Touch>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'flex-start', gap: Look.space.s },
  ring: {
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 2,
    borderColor: Look.iconColor,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: Colors.skyBlue },
  label: { ...textStyles.text, flexShrink: 1 },
});
