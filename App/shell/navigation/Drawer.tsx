import { type ReactNode, useEffect, useRef, useState } from 'react';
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
  onMove: (open: boolean) => void;
  menu: ReactNode;
  children: ReactNode;
};

/** A page with a menu at its left. Whether that is open is up to the store; a swipe only asks for it. */
export function Drawer({ open, locked, onMove, menu, children }: Props) {
  const width = Math.min(Look.width.menu, useWindowDimensions().width - Look.touch);
  const place = useRef(new Animated.Value(0)).current;
  const [drawn, setDrawn] = useState(false);
  const panel = useRef<View>(null);

  const slide = (toOpen: boolean) =>
    Animated.timing(place, {
      toValue: toOpen ? 1 : 0,
      duration: toOpen ? Look.motion.in : Look.motion.out,
      easing: Easing.out(Easing.ease),
      useNativeDriver: !isBrowser,
    }).start(({ finished }) => finished && setDrawn(toOpen));

  useEffect(() => {
    if (open) {
      Keyboard.dismiss();
      setDrawn(true);
    }
    slide(open);
  }, [open]);

  const swipe = useDrawerSwipe({
    open,
    locked,
    width,
    follow: (part) => {
      setDrawn(true);
      place.setValue(part);
    },
    letGo: (toOpen) => (toOpen === open ? slide(open) : onMove(toOpen)),
  });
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
      <View ref={panel} tabIndex={-1} accessibilityViewIsModal style={[styles.over, !drawn && styles.gone]}>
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
