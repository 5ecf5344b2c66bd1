import { type ComponentRef, type ReactNode, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { inertProps } from '../../platform/page/layers';
import { useReducedMotion } from '../motion';

type TabPagerProps = {
  selected: number;
  onSelect: (index: number) => void;
  /** One page for each tab. A page is rendered when it becomes visible for the first time. */
  children: readonly ReactNode[];
  /**
   * Makes each page as high as its content, so that the screen around the pager scrolls. By default, a page fills the
   * pager.
   */
  growWithContent?: boolean;
  /**
   * Minimum height of a page with `growWithContent`, so that the spinner or message of an empty page is centred on the
   * screen.
   */
  minHeight?: number;
};

/** The pages that belong to `Tabs`. The user can also swipe from one to the next. */
export function TabPager({
  selected,
  onSelect,
  children,
  growWithContent = false,
  minHeight,
}: TabPagerProps) {
  const scrollView = useRef<ComponentRef<typeof ScrollView>>(null);
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 });
  const [pageHeights, setPageHeights] = useState<Record<number, number>>({});
  const [renderedPages, setRenderedPages] = useState<readonly number[]>([]);
  const reducesMotion = useReducedMotion();
  const scrollX = useRef(0);
  const lastShown = useRef({ selected, width: 0 });
  const isBetweenPages = useRef(false);
  /**
   * Index of the page to which the code is scrolling; undefined while the user swipes. The pages that are passed on the
   * way must not be selected.
   */
  const targetPage = useRef<number>(undefined);

  useEffect(() => {
    const previous = lastShown.current;
    lastShown.current = { selected, width };
    const x = selected * width;
    if (scrollX.current === x || (previous.selected === selected && previous.width === width))
      return;
    targetPage.current = selected;
    scrollView.current?.scrollTo({ x, animated: previous.width === width && !reducesMotion });
  }, [selected, width, reducesMotion]);

  const handleScroll = (x: number) => {
    const previousPosition = scrollX.current / width;
    scrollX.current = x;
    const position = x / width;
    const newPages = [Math.floor(position), Math.ceil(position)].filter(
      (pageIndex) => !renderedPages.includes(pageIndex),
    );
    if (newPages.length > 0) setRenderedPages([...renderedPages, ...newPages]);

    const pageIndex = Math.round(position);
    if (Math.abs(position - pageIndex) > 0.01) {
      isBetweenPages.current = true;
      return;
    }
    const wasBetweenPages = isBetweenPages.current;
    isBetweenPages.current = false;
    const expectedPage = targetPage.current ?? lastShown.current.selected;
    // When the content changes, a browser may jump to an old scroll position. Undo such a jump. Unlike a swipe, it has
    // no positions between two pages, or it leads away from the page to which the code is scrolling.
    const isJump =
      targetPage.current === undefined
        ? !wasBetweenPages
        : Math.abs(pageIndex - expectedPage) > Math.abs(previousPosition - expectedPage);
    if (pageIndex === expectedPage) targetPage.current = undefined;
    else if (isJump) scrollView.current?.scrollTo({ x: expectedPage * width, animated: false });
    else if (targetPage.current === undefined) {
      lastShown.current = { selected: pageIndex, width };
      onSelect(pageIndex);
    }
  };

  return (
    <ScrollView
      ref={scrollView}
      horizontal
      pagingEnabled
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}
      onTouchStart={() => {
        targetPage.current = undefined;
      }}
      onScroll={({ nativeEvent }) => handleScroll(nativeEvent.contentOffset.x)}
      style={growWithContent ? { height: pageHeights[selected] } : styles.view}
      contentContainerStyle={growWithContent && styles.long}
    >
      {children.map((page, index) => (
        <View
          key={index}
          // Without a height, a page with its own scroll view would not scroll in the browser.
          style={{ width, height: growWithContent ? undefined : height, minHeight }}
          onLayout={({ nativeEvent: { layout } }) =>
            growWithContent && setPageHeights((current) => ({ ...current, [index]: layout.height }))
          }
          {...inertProps(index !== selected)}
        >
          {width > 0 && (index === selected || renderedPages.includes(index)) && page}
        </View>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ view: { flex: 1 }, long: { alignItems: 'flex-start' } });
