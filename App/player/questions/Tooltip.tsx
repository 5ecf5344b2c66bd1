import { StyleSheet, Text } from 'react-native';
import { Colors, Look } from '../../shell/theme';

/** Tooltip with the name of a button. Screen readers skip it, because they read the name from the button itself. */
export const Tooltip = ({ text }: { text: string }) => (
  <Text aria-hidden style={styles.tip}>
    {text}
  </Text>
);

const styles = StyleSheet.create({
  tip: {
    position: 'absolute',
    bottom: '100%',
    zIndex: 1,
    marginBottom: 2,
    paddingHorizontal: Look.space.s,
    borderRadius: Look.radius.control,
    fontSize: 12,
    lineHeight: 20,
    color: Colors.white,
    backgroundColor: Colors.textPrimary,
    pointerEvents: 'none',
    userSelect: 'none',
  },
});
