import { type ReactNode, useEffect, useRef, useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { Icon } from '../Icon';
import { Spinner } from '../Spinner';
import { Touch } from '../Touch';
import type { PullToRefreshProps } from './PullToRefresh';

/** The list reloads if the indicator is pulled at least this far, in pixels. */
const RELOAD_DISTANCE_PX = 80;
/** Distance that the indicator moves for each pixel that the finger moves. */
const FINGER_RESISTANCE = 0.5;
/**
 * Distance that the indicator moves for each pixel of the mouse wheel, which turns much further than a finger pulls.
 */
const WHEEL_RESISTANCE = 0.2;
/** The mouse wheel counts as released if it hasn't moved for this time. */
const WHEEL_RELEASE_MS = 250;

type Props = PullToRefreshProps & {
  // The scroll view that has this component as its `refreshControl` sets `style`, and passes itself as `children`.
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/**
 * React Native's `RefreshControl` does nothing in a browser. This one reloads when the user pulls with a finger, turns
 * the mouse wheel beyond the end of the list, or presses a button that appears when it gets the keyboard focus.
 */
export function PullToRefresh({
  refreshing,
  onRefresh,
  isAtBottom = false,
  style,
  children,
}: Props) {
  const container = useRef<HTMLDivElement>(null);
  const [pullDistance, setPullDistance] = useState(0);
  const [isFocused, setFocused] = useState(false);
  const latestProps = useRef({ refreshing, onRefresh });
  useEffect(() => {
    latestProps.current = { refreshing, onRefresh };
  });

  useEffect(() => {
    const view = container.current;
    if (!view) return;
    /** 1 if the user pulls down at the top, -1 if they pull up at the bottom. */
    const direction = isAtBottom ? -1 : 1;
    let distance = 0;
    let touchStart: { x: number; y: number } | undefined;
    let lastWheelTime = 0;
    let wheelStartedAtEnd = false;
    let wheelReleaseTimer: ReturnType<typeof setTimeout> | undefined;

    const isAtEnd = (target: EventTarget | null) => {
      for (let node = target; node instanceof Element && node !== view; node = node.parentElement)
        if (node.scrollTop * direction > 0) return false;
      return true;
    };
    const updateDistance = (newDistance: number) => {
      distance = latestProps.current.refreshing ? 0 : Math.max(0, newDistance);
      setPullDistance(Math.min(distance, RELOAD_DISTANCE_PX * 1.2));
    };
    const finishPull = () => {
      if (distance >= RELOAD_DISTANCE_PX) latestProps.current.onRefresh();
      touchStart = undefined;
      updateDistance(0);
    };

    const listenerController = new AbortController();
    const addListener = <Name extends keyof HTMLElementEventMap>(
      name: Name,
      listener: (event: HTMLElementEventMap[Name]) => void,
    ) =>
      view.addEventListener(name, listener, { passive: true, signal: listenerController.signal });

    addListener('touchstart', ({ touches: [touch], target }) => {
      touchStart = touch && isAtEnd(target) ? { x: touch.clientX, y: touch.clientY } : undefined;
    });
    addListener('touchmove', ({ touches: [touch], target }) => {
      if (!touchStart || !touch) return;
      const fingerDistance = (touch.clientY - touchStart.y) * direction;
      const isSideways =
        distance === 0 && Math.abs(touch.clientX - touchStart.x) > Math.abs(fingerDistance);
      if (isSideways || !isAtEnd(target)) touchStart = undefined;
      updateDistance(touchStart ? fingerDistance * FINGER_RESISTANCE : 0);
    });
    addListener('touchend', finishPull);
    addListener('touchcancel', () => updateDistance(0));
    addListener('wheel', ({ deltaY, ctrlKey, target, timeStamp }) => {
      if (ctrlKey) return;
      // Only reload if the list was already at its end when the wheel started to turn, not if the wheel scrolled it
      // there.
      if (timeStamp - lastWheelTime > WHEEL_RELEASE_MS) wheelStartedAtEnd = isAtEnd(target);
      lastWheelTime = timeStamp;
      if (!wheelStartedAtEnd || (deltaY * direction > 0 && distance === 0)) return;
      updateDistance(distance - deltaY * direction * WHEEL_RESISTANCE);
      clearTimeout(wheelReleaseTimer);
      wheelReleaseTimer = setTimeout(finishPull, WHEEL_RELEASE_MS);
    });
    return () => {
      clearTimeout(wheelReleaseTimer);
      listenerController.abort();
    };
  }, [isAtBottom]);

  const willReload = pullDistance >= RELOAD_DISTANCE_PX;
  const isShown = refreshing || isFocused || pullDistance > 0;
  const offset = refreshing || isFocused ? Look.space.m : pullDistance - Look.minTouchSize;
  const translateY = isAtBottom ? -offset : offset;
  return (
    <div ref={container} style={FRAME_STYLE}>
      <Touch
        aria-label="Refresh"
        aria-busy={refreshing}
        onPress={refreshing ? undefined : onRefresh}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        style={[
          styles.disc,
          isAtBottom ? styles.bottom : styles.top,
          { opacity: isShown ? 1 : 0, transform: [{ translateY: isShown ? translateY : 0 }] },
          !isShown && styles.hidden,
        ]}
      >
        {refreshing ? (
          <Spinner />
        ) : (
          <View style={{ transform: [{ rotate: `${pullDistance * 3}deg` }] }}>
            <Icon
              name="refresh-cw"
              color={willReload || isFocused ? Colors.darkBlue : Look.iconColor}
            />
          </View>
        )}
      </Touch>
      <View style={[styles.fill, style]}>{children}</View>
    </div>
  );
}

const FRAME_STYLE = {
  position: 'relative',
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0%',
  minHeight: 0,
} as const;

const styles = StyleSheet.create({
  fill: { flex: 1, minHeight: 0 },
  disc: {
    position: 'absolute',
    zIndex: 1,
    alignSelf: 'center',
    width: Look.minTouchSize,
    height: Look.minTouchSize,
    borderRadius: Look.radius.round,
    backgroundColor: Colors.white,
    ...Look.largeShadow,
  },
  top: { top: 0 },
  bottom: { bottom: 0 },
  hidden: { pointerEvents: 'none' },
});
