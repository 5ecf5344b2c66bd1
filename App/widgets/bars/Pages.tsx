import { type ComponentRef, type ReactNode, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { covered } from '../../platform/page/layers';
import { useReducedMotion } from '../motion';

type PagesProps = {
  selected: number;
  onSelect: (index: number) => void;
  /** One for each tab; drawn when it first comes into sight. */
  children: readonly ReactNode[];
  /** Each page is as high as what is in it, and the page around them scrolls. */
  areLong?: boolean;
  /** What such a page fills at least: there its middle is where one looks for it. */
  minHeight?: number;
};

/** The pages behind `Tabs`: a swipe leads to the next one. */
export function Pages({ selected, onSelect, children, areLong = false, minHeight }: PagesProps) {
  const view = useRef<ComponentRef<typeof ScrollView>>(null);
  const [{ width, height }, setRoom] = useState({ width: 0, height: 0 });
  const [heights, setHeights] = useState<Record<number, number>>({});
  const [seen, setSeen] = useState<readonly number[]>([]);
  const isStill = useReducedMotion();
  const offset = useRef(0);
  const shownAt = useRef({ selected, width: 0 });
  /** Set between two pages. */
  const isPassing = useRef(false);
  /** Set while it moves by itself: the pages that it passes are not chosen. */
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
    // A finger passes what lies between. A browser whose page has changed meanwhile leaps back to where it stood.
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
          // With a height, or a page that scrolls by itself could not do so in the browser.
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
