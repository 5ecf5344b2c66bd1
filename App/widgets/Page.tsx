import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { BgTaskBanner } from './bars/BgTaskBanner';
import { OfflineBanner } from './bars/OfflineBanner';

export const Page = ({ children, color }: { children: ReactNode; color?: string }) => (
  <View style={[styles.page, { backgroundColor: color }]}>
    <BgTaskBanner />
    {children}
    <OfflineBanner />
  </View>
);

const styles = StyleSheet.create({ page: { flex: 1 } });
