import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { AccessibilityInfo, Animated } from 'react-native';
import { isBrowser } from '../platform/device';
import { held } from '../shell/store/held';
import { Look } from '../shell/theme';

/** The browser has no second thread for motion and says so at every start. */
export const useNativeDriver = !isBrowser;

const easeOut = (time: number) => 1 - (1 - time) ** 3;

const reduced = held(false);
void AccessibilityInfo.isReduceMotionEnabled().then(reduced.set);
AccessibilityInfo.addEventListener('reduceMotionChanged', reduced.set);

/** True when the person asked the system for less motion: then things fade and do not move. */
export const useReducedMotion = reduced.use;

/** Runs from 0 to 1 while `isShown`, and back; `onGone` is called when it has arrived at 0 again, or never left it. */
export function useAppearing(isShown: boolean, onGone?: () => void) {
  const [shown] = useState(() => new Animated.Value(0));
  const arrive = useEffectEvent(() => onGone?.());
  const wasShown = useRef(false);
  useEffect(() => {
    // Nothing moves that is there already: a long page has hundreds of these.
    if (!isShown && !wasShown.current) return arrive();
    wasShown.current = true;
    const motion = Animated.timing(shown, {
      toValue: isShown ? 1 : 0,
      duration: isShown ? Look.motion.in : Look.motion.out,
      easing: easeOut,
      useNativeDriver,
    });
    motion.start(({ finished }) => {
      if (finished && !isShown) arrive();
    });
    return () => motion.stop();
  }, [isShown, shown]);
  return shown;
}
