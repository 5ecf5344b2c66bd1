import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { notRenderedOffScreen } from '../platform/page/pageStyles';
import { Colors, Look } from '../shell/theme';
import { HintButton } from './questions/HintButton';
import { getStepColor } from './stepColors';

type StepCardProps = {
  /** The step's number from the server. Cards with odd numbers are coloured, the others are grey. */
  stepNo: number | undefined;
  /**
   * The number for screen readers. It differs from `stepNo` only for a question without a number, which is read as 1.
   */
  screenReaderNumber?: number;
  /** The colour of the step's phase. */
  color: string;
  fontSize: number;
  hint?: string | null;
  /** The card ends with a row of buttons. The hint button then fits next to them, and no space is added for it. */
  hasButtonRow?: boolean;
  children: ReactNode;
};

export function StepCard({
  stepNo = 0,
  screenReaderNumber = stepNo,
  color,
  fontSize,
  hint,
  hasButtonRow = false,
  children,
}: StepCardProps) {
  const cardColor = getStepColor(color, stepNo);
  return (
    <View accessibilityLabel={`${stepNo}Card`} style={styles.step}>
      <View style={styles.track} />
      <View style={styles.marker}>
        <View style={[styles.dot, { backgroundColor: cardColor }]} />
      </View>
      <View style={[styles.arrow, { borderRightColor: cardColor }]} />
      <View
        role="group"
        aria-label={`Step ${screenReaderNumber}`}
        style={[
          styles.card,
          { backgroundColor: cardColor },
          !!hint && !hasButtonRow && styles.withHint,
        ]}
      >
        {children}
        {!!hint && <HintButton hint={hint} fontSize={fontSize} />}
      </View>
    </View>
  );
}

type StepHeadProps = {
  number: number;
  fontSize: number;
  hasNumberBubble?: boolean;
  children: ReactNode;
};

export const StepHead = ({
  number,
  fontSize,
  hasNumberBubble = false,
  children,
}: StepHeadProps) => (
  <View style={styles.head}>
    <Text
      style={[
        styles.number,
        { fontSize, lineHeight: fontSize * 1.45 },
        hasNumberBubble && [styles.bubble, { fontSize: fontSize - 2, minWidth: fontSize * 1.6 }],
      ]}
    >
      {number}
    </Text>
    <View style={styles.content}>{children}</View>
  </View>
);

const styles = StyleSheet.create({
  step: { paddingLeft: 30, paddingBottom: Look.space.m, ...notRenderedOffScreen },
  track: {
    position: 'absolute',
    left: 9,
    top: 0,
    bottom: 0,
    width: 6,
    backgroundColor: Colors.steel,
  },
  marker: {
    position: 'absolute',
    left: 2,
    top: 17,
    padding: 3,
    borderRadius: 10,
    backgroundColor: Colors.background,
  },
  dot: { width: 14, height: 14, borderRadius: 7 },
  arrow: {
    position: 'absolute',
    left: 23,
    top: 20,
    borderWidth: 7,
    borderLeftWidth: 0,
    borderColor: 'transparent',
  },
  card: {
    padding: Look.space.m,
    borderRadius: Look.radius.step,
    ...Look.smallShadow,
    elevation: 0,
  },
  withHint: { paddingBottom: 62 },
  head: { flexDirection: 'row', gap: Look.space.s },
  number: { fontWeight: '700', color: Colors.textDark },
  bubble: {
    alignSelf: 'flex-start',
    borderRadius: 99,
    overflow: 'hidden',
    textAlign: 'center',
    backgroundColor: Colors.white,
  },
  content: { flex: 1, minWidth: 0 },
});
