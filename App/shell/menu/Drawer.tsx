import { type ComponentRef, type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import {
  Animated,
  Easing,
  Keyboard,
  Pressable,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { inertProps, moveFocusInto, onEscape, rememberFocus } from '../../platform/page/layers';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { LightStatusBar } from '../../platform/page/statusBar';
import { useNativeDriver, useReducedMotion } from '../../widgets/motion';
import { Colors, Look } from '../theme';
import { useDrawerSwipe } from './useDrawerSwipe';

type Props = {
  open: boolean;
  /** True if a swipe must not open the menu. */
  locked: boolean;
  /** Called when the user wants to open or close the menu. The menu moves only when `isOpen` changes after that. */
  onMove: (open: boolean) => void;
  menu: ReactNode;
  children: ReactNode;
};

export function Drawer({ open, locked, onMove, menu, children }: Props) {
  const width = Math.min(Look.width.menu, useWindowDimensions().width - Look.minTouchSize);
  const [progress] = useState(() => new Animated.Value(0));
  const [isPanelVisible, setPanelVisible] = useState(false);
  const panel = useRef<ComponentRef<typeof View>>(null);

  const slide = useCallback(
    (toOpen: boolean) =>
      Animated.timing(progress, {
        toValue: toOpen ? 1 : 0,
        duration: toOpen ? Look.motion.in : Look.motion.out,
        easing: Easing.out(Easing.poly(3)),
        useNativeDriver,
      }).start(() => setPanelVisible(toOpen)),
    [progress],
  );
  useEffect(() => {
    if (open) Keyboard.dismiss();
    slide(open);
  }, [open, slide]);

  const onSwipeStart = useCallback(() => setPanelVisible(true), []);
  const onSwipeEnd = useCallback(
    (toOpen: boolean) => (toOpen === open ? slide(open) : onMove(toOpen)),
    [open, slide, onMove],
  );
  const swipe = useDrawerSwipe({
    open,
    locked,
    width,
    progress,
    onStart: onSwipeStart,
    onEnd: onSwipeEnd,
  });

  useEffect(() => {
    if (!open) return;
    const giveFocusBack = rememberFocus();
    const stopListening = onEscape(() => onMove(false));
    moveFocusInto(panel.current);
    return () => {
      stopListening();
      giveFocusBack();
    };
  }, [open, onMove]);

  const offset = progress.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] });
  const slideStyle = useReducedMotion()
    ? { opacity: progress }
    : { transform: [{ translateX: offset }] };
  return (
    <View style={styles.fill} {...swipe}>
      <View style={styles.fill} {...inertProps(open)}>
        {children}
      </View>
      <View
        ref={panel}
        tabIndex={-1}
        accessibilityViewIsModal
        onAccessibilityEscape={() => onMove(false)}
        style={[styles.overlay, !open && !isPanelVisible && styles.hidden]}
      >
        <Animated.View style={[styles.overlay, styles.veil, { opacity: progress }]}>
          <Pressable style={styles.fill} onPress={() => onMove(false)} tabIndex={-1} aria-hidden />
        </Animated.View>
        <Animated.View
          style={[styles.menu, { width, paddingBottom: useScreenInsets().bottom }, slideStyle]}
        >
          {open && <LightStatusBar />}
          {menu}
        </Animated.View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  overlay: StyleSheet.absoluteFill,
  hidden: { display: 'none' },
  veil: { backgroundColor: Look.backdrop },
  menu: { height: '100%', backgroundColor: Colors.drawerBg, ...Look.largeShadow },
});
