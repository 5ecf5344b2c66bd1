import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { BgTaskBanner } from './bars/BgTaskBanner';
import { OfflineBanner } from './bars/OfflineBanner';

/** What a screen shows, between the banners that tell of work and of the network. */
export const Page = ({ children, color }: { children: ReactNode; color?: string }) => (
  <View style={[styles.page, { backgroundColor: color }]}>
    <BgTaskBanner />
    {children}
    <OfflineBanner />
  </View>
);

const styles = StyleSheet.create({ page: { flex: 1 } });
