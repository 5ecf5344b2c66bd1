import { type ComponentRef, type ReactNode, useRef, useState } from 'react';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { Icon } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';

type StripProps = { children: ReactNode; contentContainerStyle?: StyleProp<ViewStyle> };

/** A row that scrolls sideways. It shows two scroll buttons while the mouse is over it, because a mouse can't swipe. */
export function Strip({ children, contentContainerStyle }: StripProps) {
  const view = useRef<ComponentRef<typeof ScrollView>>(null);
  const [isPointedAt, setPointedAt] = useState(false);
  const [at, setAt] = useState(0);
  const [width, setWidth] = useState(0);
  const [length, setLength] = useState(0);
  const move = (by: number) => view.current?.scrollTo({ x: at + by * width });
  return (
    <View
      onPointerEnter={({ nativeEvent }) => setPointedAt(nativeEvent.pointerType === 'mouse')}
      onPointerLeave={() => setPointedAt(false)}
    >
      <ScrollView
        ref={view}
        horizontal
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={contentContainerStyle}
        scrollEventThrottle={100}
        onScroll={({ nativeEvent }) => setAt(nativeEvent.contentOffset.x)}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        onContentSizeChange={setLength}
      >
        {children}
      </ScrollView>
      {isPointedAt && at > 0 && <End isLeft onPress={() => move(-SHARE)} />}
      {isPointedAt && at + width < length - 1 && <End onPress={() => move(SHARE)} />}
    </View>
  );
}

/** How far one press scrolls, as a fraction of the visible width. */
const SHARE = 0.8;

type EndProps = { isLeft?: boolean; onPress: () => void };

/** Scroll button for the mouse. Hidden from the Tab key and screen readers, which reach all items without it. */
const End = ({ isLeft = false, onPress }: EndProps) => (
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
  button: { borderRadius: Look.radius.round, backgroundColor: Colors.white, ...Look.float },
});
