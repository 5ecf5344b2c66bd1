import { type ComponentRef, useLayoutEffect, useRef } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import InteractionManager from 'react-native-web/dist/exports/InteractionManager';
import { rememberFocus } from '../../platform/page/layers';
import { useReducedMotion } from '../../widgets/motion';
import { isLoadingPage, type RouteState } from '../navigation/router';
import { useRead } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';
import { Look } from '../theme';
import { CardPage } from './CardPage';

// Lists draw their next rows when it says so: otherwise it waits until the browser has nothing to do, which can be long
// while somebody turns the wheel.
InteractionManager.setDeadline(8);

type Props = { cards: RouteState[] };

export const Cards = ({ cards }: Props) =>
  cards.map((card, i) => (
    <PlacedCard key={card.key} card={card} isFirst={i === 0} isCovered={i < cards.length - 1} />
  ));

/** Unless a field of the page has it already. */
function takeFocus(page: unknown) {
  if (page instanceof HTMLElement && !page.contains(document.activeElement))
    page.focus({ preventScroll: true });
}

type PlacedProps = { card: RouteState; isFirst: boolean; isCovered: boolean };

/** A new page takes the focus, and gives it back to the control that opened it. */
function PlacedCard({ card, isFirst, isCovered }: PlacedProps) {
  const isStill = useReducedMotion();
  const view = useRef<ComponentRef<typeof View>>(null);
  const giveFocusBack = useRef<() => void>(undefined);
  const isLoading = useRead((state) => isLoadingPage(StoreSelectors.getNavigationState(state)));

  useLayoutEffect(() => {
    if (isLoading) return; // the page stands ready unseen
    if (isCovered) giveFocusBack.current = rememberFocus();
    else if (giveFocusBack.current) {
      // Chromium leaves a page blank for good that gets the focus before it is known to be uncovered.
      document.body.getBoundingClientRect();
      giveFocusBack.current();
    } else takeFocus(view.current);
  }, [isCovered, isLoading]);

  return (
    <View
      ref={view}
      tabIndex={-1}
      style={[styles.card, isCovered && styles.covered, !isFirst && !isStill && styles.arriving]}
    >
      <CardPage card={card} />
    </View>
  );
}

// What only a browser knows.
const styles = StyleSheet.create<Record<string, ViewStyle & Record<string, unknown>>>({
  card: { ...StyleSheet.absoluteFill, outlineWidth: 0 },
  // With `display: none` a covered list would lose its place; and all that is in it would take part in `visibility`.
  covered: globalThis.CSS?.supports('content-visibility', 'hidden')
    ? { contentVisibility: 'hidden' }
    : { visibility: 'hidden' },
  arriving: {
    animationKeyframes: { from: { opacity: 0, transform: 'translateX(32px)' } },
    animationDuration: `${Look.motion.in}ms`,
    animationTimingFunction: 'ease-out',
  },
});
