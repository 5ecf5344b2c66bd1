import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../shell/theme';
import { SwitchMark } from '../widgets/fields/SwitchMark';
import { Spinner } from '../widgets/Spinner';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';

type HubSettingsSwitchRowProps = {
  text: string;
  isOn: boolean;
  isLoading: boolean;
  onToggle: (isOn: boolean) => void;
  description?: string;
};

export const HubSettingsSwitchRow = ({
  text,
  isOn,
  isLoading,
  onToggle,
  description,
}: HubSettingsSwitchRowProps) => (
  <>
    <Touch
      role="switch"
      aria-label={text}
      aria-checked={isOn}
      aria-busy={isLoading}
      disabled={isLoading}
      onPress={() => onToggle(!isOn)}
      style={styles.row}
    >
      <Text style={styles.text}>{text}</Text>
      <View style={styles.mark}>{isLoading ? <Spinner /> : <SwitchMark isOn={isOn} />}</View>
    </Touch>
    {!!description && <Text style={styles.description}>{description}</Text>}
  </>
);

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: Look.space.l,
    ...Look.bottomBorder,
    backgroundColor: Colors.white,
    outlineOffset: -2,
  },
  text: { ...textStyles.text, flex: 1, minWidth: 0 },
  mark: { width: 44, alignItems: 'center' },
  description: { ...textStyles.small, padding: Look.space.l, paddingTop: Look.space.s },
});
