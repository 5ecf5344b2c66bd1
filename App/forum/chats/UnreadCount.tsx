import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../../shell/theme';

/** Badge with the total number of unread messages in all chats. */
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
    ...Look.smallShadow,
  },
  count: {
    // A blue that is dark enough to be readable at this font size.
    color: Look.darkSkyBlue,
    fontSize: 11,
    fontWeight: '700',
    lineHeight: 18,
    textAlign: 'center',
  },
});
