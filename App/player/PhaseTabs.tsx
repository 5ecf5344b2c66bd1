import { type ComponentRef, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { arrowsMove } from '../platform/page/keys';
import type { PhaseEntity } from '../storage/records';
import type { QuestionComment } from './PhasePage';
import { PhaseTab } from './PhaseTab';

type PhaseTabsProps = {
  phases: readonly PhaseEntity[];
  selected: number;
  comments: Record<string, QuestionComment>;
  onSelect: (index: number) => void;
};

const LEAST_WIDTH = 80;

/**
 * Returns the scroll position at which the selected tab is centred. The last tabs are placed at or near the right edge.
 */
function offsetOf(index: number, count: number, tab: number, room: number) {
  const fromRight = count - 1 - index;
  const place =
    fromRight === 0 ? room - tab : (room - tab) * (fromRight === 1 && count > 3 ? 0.75 : 0.5);
  return Math.max(0, Math.min(index * tab - place, count * tab - room));
}

export function PhaseTabs({ phases, selected, comments, onSelect }: PhaseTabsProps) {
  const bar = useRef<ComponentRef<typeof ScrollView>>(null);
  const [room, setRoom] = useState(0);
  const width = Math.max(LEAST_WIDTH, room / phases.length);
  const x = offsetOf(selected, phases.length, width, room);
  const isShown = useRef(false);
  useEffect(() => {
    if (room === 0) return;
    bar.current?.scrollTo({ x, animated: isShown.current });
    isShown.current = true;
  }, [x, room]);

  const retries = Object.values(comments).filter(
    ({ result, isSystemComment }) => result === 0 && !isSystemComment,
  );
  return (
    <ScrollView
      ref={bar}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}
      style={styles.bar}
    >
      <View role="tablist" style={styles.tabs} {...arrowsMove}>
        {room > 0 &&
          phases.map((phase, index) => (
            <PhaseTab
              key={phase.Id}
              item={phase}
              selected={index === selected}
              notificationCount={retries.filter(({ qId }) => phase.Steps?.includes(qId)).length}
              itemWidthSize={width}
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
