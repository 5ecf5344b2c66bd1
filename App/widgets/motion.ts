import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { AccessibilityInfo, Animated } from 'react-native';
import { isBrowser } from '../platform/device';
import { observable } from '../shell/store/observable';
import { Look } from '../shell/theme';

/** False in the browser, which has no native animation driver: React Native would log a warning. */
export const useNativeDriver = !isBrowser;

const easeOut = (fraction: number) => 1 - (1 - fraction) ** 3;

const prefersReducedMotion = observable(false);
void AccessibilityInfo.isReduceMotionEnabled().then(prefersReducedMotion.set);
AccessibilityInfo.addEventListener('reduceMotionChanged', prefersReducedMotion.set);

/** Whether the user has turned on "reduce motion" in the system settings. Views should then fade instead of move. */
export const useReducedMotion = prefersReducedMotion.use;

/**
 * Returns an animated value that goes to 1 while `isShown` is true, and back to 0 afterwards. `onHidden` is called when
 * the value is back at 0, or at once if `isShown` is false from the start.
 */
export function useShowAnimation(isShown: boolean, onHidden?: () => void) {
  const [progress] = useState(() => new Animated.Value(0));
  const notifyHidden = useEffectEvent(() => onHidden?.());
  const wasShown = useRef(false);
  useEffect(() => {
    // Run no animation for a view that has not been shown yet: a long page has hundreds of such views.
    if (!isShown && !wasShown.current) return notifyHidden();
    wasShown.current = true;
    const animation = Animated.timing(progress, {
      toValue: isShown ? 1 : 0,
      duration: isShown ? Look.motion.in : Look.motion.out,
      easing: easeOut,
      useNativeDriver,
    });
    animation.start(({ finished }) => {
      if (finished && !isShown) notifyHidden();
    });
    return () => animation.stop();
  }, [isShown, progress]);
  return progress;
}
