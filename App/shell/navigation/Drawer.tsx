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
import { isBrowser } from '../../platform/device';
import { Colors, Look } from '../theme';
import { useDrawerSwipe } from './useDrawerSwipe';
import { useMenuFocus } from './useMenuFocus';

type Props = {
  open: boolean;
  /** No swipe opens it. */
  locked: boolean;
  /** Asks for a move; `open` decides. */
  onMove: (open: boolean) => void;
  menu: ReactNode;
  children: ReactNode;
};

/** A page with a menu at its left. */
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
        useNativeDriver: !isBrowser,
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
  useMenuFocus(panel, open, () => onMove(false));

  const left = place.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] });
  return (
    <View style={styles.all} {...swipe}>
      <View
        style={styles.all}
        accessibilityElementsHidden={open}
        importantForAccessibility={open ? 'no-hide-descendants' : 'auto'}
      >
        {children}
      </View>
      <View
        ref={panel}
        tabIndex={-1}
        accessibilityViewIsModal
        style={[styles.over, !open && !outside && styles.gone]}
      >
        <Animated.View style={[styles.over, styles.veil, { opacity: place }]}>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="Close menu"
            style={styles.all}
            onPress={() => onMove(false)}
          />
        </Animated.View>
        <Animated.View style={[styles.menu, { width, transform: [{ translateX: left }] }]}>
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
