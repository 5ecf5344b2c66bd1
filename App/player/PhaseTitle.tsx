import { useState } from 'react';
import { Pressable, StyleSheet, Text, useWindowDimensions } from 'react-native';
import { Icon } from '../widgets/Icon';

const LINE_HEIGHT = 28;
const MAX_LINES = 5;
const TITLE_COLOR = '#566068';

/** Shows the phase's name. If it doesn't fit on one line, only the first line is shown until the user presses it. */
export function PhaseTitle({ title }: { title: string }) {
  const { width, fontScale } = useWindowDimensions();
  // The window width at which the name didn't fit on one line. When the phone is rotated, the name is measured again.
  const [tooNarrowWidth, setTooNarrowWidth] = useState(0);
  const isLong = tooNarrowWidth === width;
  const [isExpanded, setExpanded] = useState(false);
  return (
    <Pressable
      disabled={!isLong}
      // A short title can't be pressed. By default, screen readers on phones would read it as a disabled control, not
      // as a heading.
      accessible={isLong}
      focusable={isLong}
      role={isLong ? 'button' : undefined}
      aria-expanded={isLong ? isExpanded : undefined}
      onPress={() => setExpanded(!isExpanded)}
      style={styles.title}
    >
      <Text
        role="heading"
        aria-level={2}
        numberOfLines={isLong && !isExpanded ? 1 : MAX_LINES}
        onLayout={({ nativeEvent }) => {
          // A text that is higher than one line didn't fit. The factor 1.5 allows for devices that round line heights.
          if (nativeEvent.layout.height > LINE_HEIGHT * fontScale * 1.5) setTooNarrowWidth(width);
        }}
        style={styles.text}
      >
        {title}
      </Text>
      {isLong && (
        <Icon name={isExpanded ? 'chevron-up' : 'chevron-down'} size={17} color={TITLE_COLOR} />
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  title: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    width: '100%',
    marginBottom: 15,
  },
  text: {
    flexShrink: 1,
    minWidth: 0,
    fontSize: 22,
    lineHeight: LINE_HEIGHT,
    fontWeight: '600',
    textAlign: 'center',
    color: TITLE_COLOR,
  },
});
