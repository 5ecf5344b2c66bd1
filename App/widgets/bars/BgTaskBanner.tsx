import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Fonts } from '../../shell/theme';

/** Delay before the banner appears. Most tasks end sooner: for them, the banner would only make the page jump. */
const BANNER_DELAY_MS = 500;

export function BgTaskBanner() {
  const isActive = useRead(StoreSelectors.getAppBgActivity);
  const [isDelayOver, setDelayOver] = useState(false);
  useEffect(() => {
    if (!isActive) return;
    const timer = setTimeout(() => setDelayOver(true), BANNER_DELAY_MS);
    return () => {
      clearTimeout(timer);
      setDelayOver(false);
    };
  }, [isActive]);
  if (!isActive || !isDelayOver) return null;
  return (
    <View style={styles.bar} role="status" aria-live="polite">
      <Text style={styles.text}>Background task initiated, please wait.</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 30,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 8,
    backgroundColor: Colors.blue,
  },
  text: { color: Colors.white, fontSize: Fonts.size.small, fontWeight: '600', textAlign: 'center' },
});
