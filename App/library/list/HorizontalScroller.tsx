import { type ComponentRef, type ReactNode, useRef, useState } from 'react';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { Icon } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';

type HorizontalScrollerProps = {
  children: ReactNode;
  contentContainerStyle?: StyleProp<ViewStyle>;
};

/**
 * A row that scrolls sideways. While the mouse is over the row, scroll buttons are shown, because a mouse can't swipe.
 */
export function HorizontalScroller({ children, contentContainerStyle }: HorizontalScrollerProps) {
  const view = useRef<ComponentRef<typeof ScrollView>>(null);
  const [isMouseOver, setMouseOver] = useState(false);
  const [scrollX, setScrollX] = useState(0);
  const [width, setWidth] = useState(0);
  const [contentWidth, setContentWidth] = useState(0);
  const scroll = (by: number) => view.current?.scrollTo({ x: scrollX + by * width });
  return (
    <View
      onPointerEnter={({ nativeEvent }) => setMouseOver(nativeEvent.pointerType === 'mouse')}
      onPointerLeave={() => setMouseOver(false)}
    >
      <ScrollView
        ref={view}
        horizontal
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={contentContainerStyle}
        scrollEventThrottle={100}
        onScroll={({ nativeEvent }) => setScrollX(nativeEvent.contentOffset.x)}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        onContentSizeChange={setContentWidth}
      >
        {children}
      </ScrollView>
      {isMouseOver && scrollX > 0 && (
        <ScrollButton isLeft onPress={() => scroll(-SCROLL_FRACTION)} />
      )}
      {isMouseOver && scrollX + width < contentWidth - 1 && (
        <ScrollButton onPress={() => scroll(SCROLL_FRACTION)} />
      )}
    </View>
  );
}

/** How far one press of a scroll button scrolls, as a fraction of the visible width. */
const SCROLL_FRACTION = 0.8;

type ScrollButtonProps = { isLeft?: boolean; onPress: () => void };

/** Hidden from the Tab key and from screen readers, because they reach all items without scroll buttons. */
const ScrollButton = ({ isLeft = false, onPress }: ScrollButtonProps) => (
  <View aria-hidden style={[styles.end, isLeft ? styles.left : styles.right]}>
    <Touch tabIndex={-1} onPress={onPress} style={styles.button}>
      <Icon name={isLeft ? 'chevron-left' : 'chevron-right'} />
    </Touch>
  </View>
);

const styles = StyleSheet.create({
  end: { position: 'absolute', top: 0, bottom: 0, justifyContent: 'center' },
  left: { left: Look.space.s },
  right: { right: Look.space.s },
  button: { borderRadius: Look.radius.round, backgroundColor: Colors.white, ...Look.largeShadow },
});
