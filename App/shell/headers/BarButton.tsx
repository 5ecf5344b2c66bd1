import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { Icon } from '../../widgets/Icon';
import { ActionCreators } from '../ActionCreators';
import { useSend } from '../hooks';
import { Colors, Fonts, Look } from '../theme';

type Props = {
  label: string;
  onPress: () => void;
  disabled?: boolean;
  /** An icon; a text is drawn as one. */
  children: ReactNode;
};

export const BarButton = ({ label, onPress, disabled, children }: Props) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label}
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [styles.button, pressed && styles.pressed]}
  >
    {typeof children === 'string' ? <Text style={styles.text}>{children}</Text> : children}
  </Pressable>
);

type StepProps = { onPress?: () => void };

export function BackButton({ onPress }: StepProps) {
  const send = useSend();
  return (
    <BarButton label="Back" onPress={onPress ?? (() => send(ActionCreators.navBack()))}>
      <Icon name="arrow-left" size={24} />
    </BarButton>
  );
}

export function MenuButton({ onPress }: StepProps) {
  const send = useSend();
  return (
    <BarButton
      label="showDrawerIcon"
      onPress={onPress ?? (() => send(ActionCreators.navToggleDrawer()))}
    >
      <Icon name="menu" size={24} />
    </BarButton>
  );
}

const styles = StyleSheet.create({
  button: {
    minWidth: Look.touch,
    minHeight: Look.touch,
    paddingHorizontal: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.5 },
  text: { color: Colors.nabBarButtonColor, fontSize: Fonts.size.medium, fontWeight: '600' },
});
