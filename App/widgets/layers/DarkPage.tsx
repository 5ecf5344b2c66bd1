import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { LightStatusBar } from '../../platform/page/statusBar';
import { Colors, Look } from '../../shell/theme';
import { Icon } from '../Icon';
import { Touch } from '../Touch';

type DarkPageProps = {
  name: string;
  color: string;
  /** Without `onClose`, the page has no close button. */
  onClose?: () => void;
  children: ReactNode;
};

/** Full-screen page for a picture or a video, to be shown in a `Layer`. */
export function DarkPage({ name, color, onClose, children }: DarkPageProps) {
  const { top, bottom } = useScreenInsets();
  return (
    <View
      style={[styles.page, { backgroundColor: color, paddingTop: top, paddingBottom: bottom }]}
      role="dialog"
      aria-modal
      aria-label={name}
    >
      <LightStatusBar />
      {children}
      {onClose && (
        <Touch
          aria-label="Close"
          onPress={onClose}
          style={[styles.close, { top: top + Look.space.m }]}
        >
          <Icon name="x" size={24} color={Colors.white} />
        </Touch>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, width: '100%' },
  close: {
    position: 'absolute',
    right: Look.space.s,
    borderRadius: 22,
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
});
