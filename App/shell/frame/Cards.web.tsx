import { type ComponentRef, useLayoutEffect, useRef } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import InteractionManager from 'react-native-web/dist/exports/InteractionManager';
import { rememberFocus } from '../../platform/page/layers';
import { useReducedMotion } from '../../widgets/motion';
import { isLoadingScreenOpen, type RouteState } from '../navigation/router';
import { useRead } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';
import { Look } from '../theme';
import { CardPage } from './CardPage';

// Lists render further rows in tasks of the `InteractionManager`. Without a deadline (in ms), these tasks wait until
// the browser is idle, which can take long during scrolling.
InteractionManager.setDeadline(8);

type Props = { cards: RouteState[] };

export const Cards = ({ cards }: Props) =>
  cards.map((card, i) => (
    <AnimatedCard key={card.key} card={card} isFirst={i === 0} isCovered={i < cards.length - 1} />
  ));

/** Moves the focus to a page, unless a field on that page already has the focus. */
function focusPage(page: unknown) {
  if (page instanceof HTMLElement && !page.contains(document.activeElement))
    page.focus({ preventScroll: true });
}

type AnimatedCardProps = { card: RouteState; isFirst: boolean; isCovered: boolean };

/** A new page gets the focus. When it closes, the control that opened it gets the focus back. */
function AnimatedCard({ card, isFirst, isCovered }: AnimatedCardProps) {
  const isMotionReduced = useReducedMotion();
  const pageView = useRef<ComponentRef<typeof View>>(null);
  const restoreFocus = useRef<() => void>(undefined);
  const isLoading = useRead((state) =>
    isLoadingScreenOpen(StoreSelectors.getNavigationState(state)),
  );

  useLayoutEffect(() => {
    if (isLoading) return; // the page is rendered in advance, and still invisible
    if (isCovered) restoreFocus.current = rememberFocus();
    else if (restoreFocus.current) {
      // Reading the size forces a layout. Without it, Chromium leaves the page blank, because the page would get the
      // focus before the browser knows that the page is visible again.
      document.body.getBoundingClientRect();
      restoreFocus.current();
    } else {
      // A page that was opened from a sheet can't get the focus until the sheet has closed, in the next render.
      const timer = setTimeout(() => focusPage(pageView.current));
      return () => clearTimeout(timer);
    }
  }, [isCovered, isLoading]);

  return (
    <View
      ref={pageView}
      tabIndex={-1}
      style={[
        styles.card,
        isCovered && styles.covered,
        !isFirst && !isMotionReduced && styles.slideIn,
      ]}
    >
      <CardPage card={card} />
    </View>
  );
}

// `Record<string, unknown>` allows CSS properties that React Native's style types don't have.
const styles = StyleSheet.create<Record<string, ViewStyle & Record<string, unknown>>>({
  card: { ...StyleSheet.absoluteFill, outlineWidth: 0 },
  // Hides pages that are covered by another page. `display: none` would reset the scroll positions of their lists, and
  // `visibility` is slower, because it affects each element of the page.
  covered: globalThis.CSS?.supports('content-visibility', 'hidden')
    ? { contentVisibility: 'hidden' }
    : { visibility: 'hidden' },
  slideIn: {
    animationKeyframes: { from: { opacity: 0, transform: 'translateX(32px)' } },
    animationDuration: `${Look.motion.in}ms`,
    animationTimingFunction: 'ease-out',
  },
});
