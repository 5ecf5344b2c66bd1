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
  isOpen: boolean;
  /** True if a swipe must not open the menu. */
  isLocked: boolean;
  /** Called when the user wants to open or close the menu. The parent must then change `isOpen`. */
  onOpenChange: (shouldOpen: boolean) => void;
  menu: ReactNode;
  children: ReactNode;
};

export function Drawer({ isOpen, isLocked, onOpenChange, menu, children }: Props) {
  const width = Math.min(Look.width.menu, useWindowDimensions().width - Look.minTouchSize);
  const [progress] = useState(() => new Animated.Value(0));
  const [isPanelVisible, setPanelVisible] = useState(false);
  const panel = useRef<ComponentRef<typeof View>>(null);

  const slide = useCallback(
    (shouldOpen: boolean) =>
      Animated.timing(progress, {
        toValue: shouldOpen ? 1 : 0,
        duration: shouldOpen ? Look.motion.in : Look.motion.out,
        easing: Easing.out(Easing.poly(3)),
        useNativeDriver,
      }).start(() => setPanelVisible(shouldOpen)),
    [progress],
  );
  useEffect(() => {
    if (isOpen) Keyboard.dismiss();
    slide(isOpen);
  }, [isOpen, slide]);

  const onSwipeStart = useCallback(() => setPanelVisible(true), []);
  const onSwipeEnd = useCallback(
    (shouldOpen: boolean) => (shouldOpen === isOpen ? slide(isOpen) : onOpenChange(shouldOpen)),
    [isOpen, slide, onOpenChange],
  );
  const swipeHandlers = useDrawerSwipe({
    isOpen,
    isLocked,
    width,
    progress,
    onStart: onSwipeStart,
    onEnd: onSwipeEnd,
  });

  useEffect(() => {
    if (!isOpen) return;
    const restoreFocus = rememberFocus();
    const stopListening = onEscape(() => onOpenChange(false));
    moveFocusInto(panel.current);
    return () => {
      stopListening();
      restoreFocus();
    };
  }, [isOpen, onOpenChange]);

  const offset = progress.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] });
  const slideStyle = useReducedMotion()
    ? { opacity: progress }
    : { transform: [{ translateX: offset }] };
  return (
    <View style={styles.fill} {...swipeHandlers}>
      <View style={styles.fill} {...inertProps(isOpen)}>
        {children}
      </View>
      <View
        ref={panel}
        tabIndex={-1}
        accessibilityViewIsModal
        onAccessibilityEscape={() => onOpenChange(false)}
        style={[styles.overlay, !isOpen && !isPanelVisible && styles.hidden]}
      >
        <Animated.View style={[styles.overlay, styles.backdrop, { opacity: progress }]}>
          <Pressable
            style={styles.fill}
            onPress={() => onOpenChange(false)}
            tabIndex={-1}
            aria-hidden
          />
        </Animated.View>
        <Animated.View
          style={[styles.menu, { width, paddingBottom: useScreenInsets().bottom }, slideStyle]}
        >
          {isOpen && <LightStatusBar />}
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
  backdrop: { backgroundColor: Look.backdrop },
  menu: { height: '100%', backgroundColor: Colors.drawerBg, ...Look.largeShadow },
});
