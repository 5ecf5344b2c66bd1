import { type ReactNode, useMemo, useState } from 'react';
import {
  Animated,
  PanResponder,
  ScrollView,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
} from 'react-native';
import { touchActionNone } from '../../platform/page/gestures';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { Colors, Look } from '../../shell/theme';
import { Icon, type IconName } from '../Icon';
import { useNativeDriver } from '../motion';
import { Touch, type TouchProps } from '../Touch';
import { textStyles } from '../textStyles';
import { Layer } from './Layer';

type SheetProps = { isOpen: boolean; onClose: () => void; title?: string; children: ReactNode };

/** The sheet closes if it is dragged down by more than this. */
const CLOSE_DISTANCE = 60;

/** A sheet at the bottom of the window, usually with a list of `SheetOption`s. */
export const Sheet = ({ isOpen, onClose, title, children }: SheetProps) => (
  <Layer isOpen={isOpen} placement="bottom" onClose={onClose} closesOnOutsidePress>
    <SheetCard title={title} onClose={onClose}>
      {children}
    </SheetCard>
  </Layer>
);

function SheetCard({ title, onClose, children }: Omit<SheetProps, 'isOpen'>) {
  const { height } = useWindowDimensions();
  const { bottom, keyboard } = useScreenInsets();
  const [translateY] = useState(() => new Animated.Value(0));
  const panResponder = useMemo(
    () =>
      PanResponder.create({
        onStartShouldSetPanResponder: () => true,
        onPanResponderMove: (_, { dy }) => translateY.setValue(Math.max(0, dy)),
        onPanResponderRelease: (_, { dy }) => {
          if (dy > CLOSE_DISTANCE) onClose();
          else Animated.spring(translateY, { toValue: 0, useNativeDriver }).start();
        },
      }),
    [translateY, onClose],
  );
  return (
    <Animated.View
      style={[
        styles.sheet,
        {
          maxHeight: height * 0.9,
          paddingBottom: Math.max(Look.space.m, bottom + keyboard),
          transform: [{ translateY: translateY }],
        },
      ]}
      role="dialog"
      aria-modal
      aria-label={title ?? 'Options'}
    >
      <View {...panResponder.panHandlers} style={[styles.head, touchActionNone]}>
        <View style={styles.grip} />
        {!!title && (
          <Text role="heading" aria-level={2} style={styles.title}>
            {title}
          </Text>
        )}
      </View>
      <ScrollView
        style={styles.scroll}
        contentContainerStyle={styles.content}
        keyboardShouldPersistTaps="handled"
      >
        {children}
      </ScrollView>
    </Animated.View>
  );
}

type SheetOptionProps = Omit<TouchProps, 'children' | 'style'> & { text: string; icon?: IconName };

export const SheetOption = ({ text, icon, ...props }: SheetOptionProps) => (
  <Touch {...props} style={styles.option}>
    {icon && <Icon name={icon} size={24} color={Colors.forumThemeBlue} />}
    <Text style={styles.optionText}>{text}</Text>
  </Touch>
);

const styles = StyleSheet.create({
  sheet: {
    width: '100%',
    maxWidth: Look.width.sheet,
    borderTopLeftRadius: Look.radius.dialog,
    borderTopRightRadius: Look.radius.dialog,
    backgroundColor: Colors.white,
    ...Look.largeShadow,
  },
  head: { paddingTop: Look.space.s, alignItems: 'center' },
  grip: {
    width: 36,
    height: 4,
    borderRadius: 2,
    marginBottom: Look.space.s,
    backgroundColor: Colors.steel,
  },
  title: {
    ...textStyles.title,
    fontWeight: '700',
    paddingHorizontal: Look.space.l,
    paddingVertical: 6,
  },
  // Keeps the focus ring of a control at the edge from being clipped.
  scroll: { flexGrow: 0, flexShrink: 1, marginTop: -Look.space.xs },
  content: { paddingVertical: Look.space.xs },
  option: {
    minHeight: 52,
    flexDirection: 'row',
    justifyContent: 'flex-start',
    gap: Look.space.l,
    paddingHorizontal: 20,
    outlineOffset: -2,
  },
  optionText: { ...textStyles.title, fontWeight: '500', flexShrink: 1 },
});
