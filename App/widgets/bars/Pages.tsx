import { type ComponentRef, type ReactNode, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { covered } from '../../platform/page/layers';
import { useReducedMotion } from '../motion';

type PagesProps = {
  selected: number;
  onSelect: (index: number) => void;
  /** One page for each tab. A page is rendered when it becomes visible for the first time. */
  children: readonly ReactNode[];
  /**
   * Each page is as high as its content, and the screen around the pager scrolls. By default, a page fills the pager.
   */
  areLong?: boolean;
  /** Minimum height of such a page, so that a centred spinner or message is in the middle of the screen. */
  minHeight?: number;
};

/** The pages that belong to `Tabs`. The user can also swipe from one to the next. */
export function Pages({ selected, onSelect, children, areLong = false, minHeight }: PagesProps) {
  const view = useRef<ComponentRef<typeof ScrollView>>(null);
  const [{ width, height }, setRoom] = useState({ width: 0, height: 0 });
  const [heights, setHeights] = useState<Record<number, number>>({});
  const [seen, setSeen] = useState<readonly number[]>([]);
  const isStill = useReducedMotion();
  const offset = useRef(0);
  const shownAt = useRef({ selected, width: 0 });
  /** Whether the scroll position is between two pages. */
  const isPassing = useRef(false);
  /** The page that a scroll started by the code goes to. The pages on the way there must not be selected. */
  const goal = useRef<number>(undefined);

  useEffect(() => {
    const before = shownAt.current;
    shownAt.current = { selected, width };
    const x = selected * width;
    if (offset.current === x || (before.selected === selected && before.width === width)) return;
    goal.current = selected;
    view.current?.scrollTo({ x, animated: before.width === width && !isStill });
  }, [selected, width, isStill]);

  const follow = (x: number) => {
    const before = offset.current / width;
    offset.current = x;
    const position = x / width;
    const news = [Math.floor(position), Math.ceil(position)].filter((page) => !seen.includes(page));
    if (news.length > 0) setSeen([...seen, ...news]);

    const page = Math.round(position);
    if (Math.abs(position - page) > 0.01) {
      isPassing.current = true;
      return;
    }
    const hasPassed = isPassing.current;
    isPassing.current = false;
    const wanted = goal.current ?? shownAt.current.selected;
    // Detect jumps. When its content changes, a browser may restore an old scroll position at once, without the
    // positions in between that a swipe goes through. Such a jump is undone.
    const isLeap =
      goal.current === undefined ? !hasPassed : Math.abs(page - wanted) > Math.abs(before - wanted);
    if (page === wanted) goal.current = undefined;
    else if (isLeap) view.current?.scrollTo({ x: wanted * width, animated: false });
    else if (goal.current === undefined) {
      shownAt.current = { selected: page, width };
      onSelect(page);
    }
  };

  return (
    <ScrollView
      ref={view}
      horizontal
      pagingEnabled
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)}
      onTouchStart={() => {
        goal.current = undefined;
      }}
      onScroll={({ nativeEvent }) => follow(nativeEvent.contentOffset.x)}
      style={areLong ? { height: heights[selected] } : styles.view}
      contentContainerStyle={areLong && styles.long}
    >
      {children.map((page, index) => (
        <View
          key={index}
          // Without a height, a page with its own scroll view would not scroll in the browser.
          style={{ width, height: areLong ? undefined : height, minHeight }}
          onLayout={({ nativeEvent: { layout } }) =>
            areLong && setHeights((known) => ({ ...known, [index]: layout.height }))
          }
          {...covered(index !== selected)}
        >
          {width > 0 && (index === selected || seen.includes(index)) && page}
        </View>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ view: { flex: 1 }, long: { alignItems: 'flex-start' } });
