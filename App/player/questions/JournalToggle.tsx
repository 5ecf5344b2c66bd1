import { Animated, StyleSheet, View } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { Icon } from '../../widgets/Icon';
import { useShowAnimation } from '../../widgets/motion';
import { Touch } from '../../widgets/Touch';

type JournalToggleProps = {
  isOn: boolean;
  onToggle: () => void;
  onColor: string;
  offColor: string;
  size: number;
  disabled?: boolean;
  visible?: boolean;
};

/** If this switch is on, submitting the answer also saves it as a journal entry. */
export function JournalToggle({ visible = true, ...props }: JournalToggleProps) {
  return visible ? <Switch {...props} /> : null;
}

function Switch({ isOn, onToggle, onColor, offColor, size, disabled = false }: JournalToggleProps) {
  const position = useShowAnimation(isOn);
  const knob = size - 12;
  const width = 1.6 * size - 12;
  return (
    <Touch
      role="switch"
      aria-checked={isOn}
      aria-label="Create a journal entry"
      disabled={disabled}
      onPress={onToggle}
      style={[styles.toggle, { width, minHeight: Math.max(size, Look.minTouchSize) }]}
    >
      {() => (
        <>
          <View
            style={{
              width,
              height: size - 20,
              borderRadius: size / 2,
              backgroundColor: isOn ? onColor : offColor,
            }}
          />
          <Animated.View
            style={[
              styles.knob,
              { width: knob, height: knob, borderRadius: knob / 2 },
              disabled && { backgroundColor: Look.disabled },
              { transform: [{ translateX: Animated.multiply(position, width - knob) }] },
            ]}
          >
            <Icon name="notebook-pen" size={knob / 2} color={isOn ? onColor : '#636363'} />
          </Animated.View>
        </>
      )}
    </Touch>
  );
}

const styles = StyleSheet.create({
  toggle: { alignItems: 'flex-start' },
  knob: {
    position: 'absolute',
    left: 0,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.white,
    ...Look.smallShadow,
  },
});
