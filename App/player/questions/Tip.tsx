import { StyleSheet, Text } from 'react-native';
import { Colors, Look } from '../../shell/theme';

/** What a picture means, for whoever points at it. Screen readers know it from the control. */
export const Tip = ({ text }: { text: string }) => (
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
