import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../../shell/theme';

/** How many messages are new in all chats together. */
export const UnreadCount = ({ count }: { count: number }) => (
  <View style={styles.badge}>
    <Text style={styles.count} aria-label={`${count} new`} maxFontSizeMultiplier={1.3}>
      {count}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  badge: {
    minWidth: 20,
    paddingHorizontal: 6,
    borderRadius: Look.radius.round,
    backgroundColor: Colors.white,
    ...Look.raise,
  },
  count: {
    // The given blue, as dark as it must be to be read at this size.
    color: Look.sky,
    fontSize: 11,
    fontWeight: '700',
    lineHeight: 18,
    textAlign: 'center',
  },
});
