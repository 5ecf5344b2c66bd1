import { type ComponentRef, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { moveFocusByArrows } from '../platform/page/keys';
import type { PhaseEntity } from '../storage/records';
import type { QuestionComment } from './PhasePage';
import { PhaseTab } from './PhaseTab';

type PhaseTabsProps = {
  phases: readonly PhaseEntity[];
  selected: number;
  comments: Record<string, QuestionComment>;
  onSelect: (index: number) => void;
};

const MIN_TAB_WIDTH = 80;

/**
 * Returns the scroll position for the selected tab. At this position, the tab is in the middle of the bar or, if it is
 * one of the last tabs, at or near the right edge.
 */
function scrollPositionOf(index: number, count: number, tabWidth: number, barWidth: number) {
  const tabsAfter = count - 1 - index;
  const leftOffset =
    tabsAfter === 0
      ? barWidth - tabWidth
      : (barWidth - tabWidth) * (tabsAfter === 1 && count > 3 ? 0.75 : 0.5);
  return Math.max(0, Math.min(index * tabWidth - leftOffset, count * tabWidth - barWidth));
}

export function PhaseTabs({ phases, selected, comments, onSelect }: PhaseTabsProps) {
  const barRef = useRef<ComponentRef<typeof ScrollView>>(null);
  const [barWidth, setBarWidth] = useState(0);
  const tabWidth = Math.max(MIN_TAB_WIDTH, barWidth / phases.length);
  const scrollX = scrollPositionOf(selected, phases.length, tabWidth, barWidth);
  const hasScrolled = useRef(false);
  useEffect(() => {
    if (barWidth === 0) return;
    barRef.current?.scrollTo({ x: scrollX, animated: hasScrolled.current });
    hasScrolled.current = true;
  }, [scrollX, barWidth]);

  const tryAgainComments = Object.values(comments).filter(
    ({ result, isSystemComment }) => result === 0 && !isSystemComment,
  );
  return (
    <ScrollView
      ref={barRef}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      onLayout={({ nativeEvent }) => setBarWidth(nativeEvent.layout.width)}
      style={styles.bar}
    >
      <View role="tablist" style={styles.tabs} {...moveFocusByArrows}>
        {barWidth > 0 &&
          phases.map((phase, index) => (
            <PhaseTab
              key={phase.Id}
              item={phase}
              selected={index === selected}
              notificationCount={
                tryAgainComments.filter(({ qId }) => phase.Steps?.includes(qId)).length
              }
              itemWidthSize={tabWidth}
              handlePress={() => onSelect(index)}
            />
          ))}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  bar: { flexGrow: 0, backgroundColor: '#f7f7f7' },
  tabs: { flexDirection: 'row', minHeight: 50 },
});
