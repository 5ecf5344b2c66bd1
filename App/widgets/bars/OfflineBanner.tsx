import { StyleSheet, Text, View } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Fonts } from '../../shell/theme';
import { Icon } from '../Icon';

const RED = '#dc0000';

export function OfflineBanner() {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  if (isOnline) return null;
  return (
    <View style={styles.bar} role="status" aria-live="polite">
      <Text style={styles.text}>You are using the app in offline mode</Text>
      <Icon name="wifi-off" size={16} color={RED} strokeWidth={2} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    paddingHorizontal: 8,
    backgroundColor: Colors.white,
    borderTopWidth: 1,
    borderTopColor: Colors.border,
  },
  text: { flexShrink: 1, color: RED, fontSize: Fonts.size.medium, fontWeight: '500' },
});
