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
import { useEdges } from '../../platform/page/edges';
import { covered, moveFocusInto, onEscape, rememberFocus } from '../../platform/page/layers';
import { LightStatusBar } from '../../platform/page/statusBar';
import { useNativeDriver, useReducedMotion } from '../../widgets/motion';
import { Colors, Look } from '../theme';
import { useDrawerSwipe } from './useDrawerSwipe';

type Props = {
  open: boolean;
  /** The menu can't be opened by a swipe. */
  locked: boolean;
  /** Called when the user wants to open or close the menu. It only moves when `open` changes. */
  onMove: (open: boolean) => void;
  menu: ReactNode;
  children: ReactNode;
};

export function Drawer({ open, locked, onMove, menu, children }: Props) {
  const width = Math.min(Look.width.menu, useWindowDimensions().width - Look.touch);
  const [place] = useState(() => new Animated.Value(0));
  const [outside, setOutside] = useState(false);
  const panel = useRef<ComponentRef<typeof View>>(null);

  const slide = useCallback(
    (toOpen: boolean) =>
      Animated.timing(place, {
        toValue: toOpen ? 1 : 0,
        duration: toOpen ? Look.motion.in : Look.motion.out,
        easing: Easing.out(Easing.poly(3)),
        useNativeDriver,
      }).start(() => setOutside(toOpen)),
    [place],
  );
  useEffect(() => {
    if (open) Keyboard.dismiss();
    slide(open);
  }, [open, slide]);

  const start = useCallback(() => setOutside(true), []);
  const end = useCallback(
    (toOpen: boolean) => (toOpen === open ? slide(open) : onMove(toOpen)),
    [open, slide, onMove],
  );
  const swipe = useDrawerSwipe({ open, locked, width, place, onStart: start, onEnd: end });

  useEffect(() => {
    if (!open) return;
    const giveFocusBack = rememberFocus();
    const stop = onEscape(() => onMove(false));
    moveFocusInto(panel.current);
    return () => {
      stop();
      giveFocusBack();
    };
  }, [open, onMove]);

  const left = place.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] });
  const way = useReducedMotion() ? { opacity: place } : { transform: [{ translateX: left }] };
  return (
    <View style={styles.all} {...swipe}>
      <View style={styles.all} {...covered(open)}>
        {children}
      </View>
      <View
        ref={panel}
        tabIndex={-1}
        accessibilityViewIsModal
        onAccessibilityEscape={() => onMove(false)}
        style={[styles.over, !open && !outside && styles.gone]}
      >
        <Animated.View style={[styles.over, styles.veil, { opacity: place }]}>
          <Pressable style={styles.all} onPress={() => onMove(false)} tabIndex={-1} aria-hidden />
        </Animated.View>
        <Animated.View style={[styles.menu, { width, paddingBottom: useEdges().bottom }, way]}>
          {open && <LightStatusBar />}
          {menu}
        </Animated.View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  all: { flex: 1 },
  over: StyleSheet.absoluteFill,
  gone: { display: 'none' },
  veil: { backgroundColor: Look.veil },
  menu: { height: '100%', backgroundColor: Colors.drawerBg, ...Look.float },
});
