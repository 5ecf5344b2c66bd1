import { useState } from 'react';
import { Image, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useEdges } from '../../platform/page/edges';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { useAsked } from '../../shell/store/useRequest';
import { Colors, Images, Look } from '../../shell/theme';
import { Button } from '../../widgets/Button';
import { Icon } from '../../widgets/Icon';
import { LoadingButton } from '../../widgets/LoadingButton';
import { Layer } from '../../widgets/layers/Layer';
import { Spinner } from '../../widgets/Spinner';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import type { SchoolChoice } from '../state/chats';

type Id = string | number;
type Part = { id: Id; name?: string };

/**
 * The selected ids: school, segment, level and class, in this order. Shorter if the user has not selected all of them.
 */
type Way = readonly Id[];

const TITLES = ['School', 'Segment', 'Level', 'Class'];
/** Index of the levels in `TITLES`. Their names are single digits, so they are shown as round chips. */
const LEVEL = 2;

type AddLearnerFilterModalProps = {
  /** `undefined` removes the filter. */
  onApply: (choice: SchoolChoice | undefined) => void;
};

/** Opened by the action `uiForumAddLearnerShowFilterModal`. Keeps its selection when it is closed. */
export function AddLearnerFilterModal({ onApply }: AddLearnerFilterModalProps) {
  const send = useSend();
  const isOpen = useRead(StoreSelectors.getUiForumAddLearnerShowFilter);
  const [way, setWay] = useState<Way>([]);
  const { top, bottom } = useEdges();
  const close = () => send(ActionCreators.uiForumAddLearnerShowFilterModal(false));
  const apply = () => {
    // The server expects only the most specific selected id. All others must be 0.
    const only = (step: number) => [step === way.length - 1 ? (way[step] ?? 0) : 0];
    const choice = {
      schoolsId: only(0),
      segmentsId: only(1),
      levelsId: only(2),
      classesId: only(3),
    };
    onApply(way.length > 0 ? choice : undefined);
    close();
  };
  return (
    <Layer isOpen={isOpen} place="full" onClose={close}>
      <View style={styles.window}>
        <Pressable style={styles.strip} onPress={close} tabIndex={-1} aria-hidden />
        <View
          style={[styles.panel, { paddingTop: top, paddingBottom: bottom }]}
          role="dialog"
          aria-modal
          aria-label="Filter"
        >
          <View style={styles.head}>
            <Image
              source={Images.librarySliderIcon}
              tintColor={Colors.skyBlue}
              style={styles.icon}
            />
            <Text role="heading" aria-level={2} style={styles.title}>
              Filter
            </Text>
            <Touch aria-label="Close" onPress={close}>
              <Icon name="x" size={24} />
            </Touch>
          </View>
          <ScrollView contentContainerStyle={styles.body}>
            <Steps way={way} onChange={setWay} />
          </ScrollView>
          <View style={styles.foot}>
            <Button kind="text" text="CLEAR FILTER" onPress={() => setWay([])} />
            <View style={styles.apply}>
              <LoadingButton text="Apply" allCaps={false} loading={false} onPress={apply} />
            </View>
          </View>
        </View>
      </View>
    </Layer>
  );
}

function Steps({ way, onChange }: { way: Way; onChange: (way: Way) => void }) {
  const send = useSend();
  const schools = useRead(StoreSelectors.getForumSchoolsByAccountId);
  const segments = useRead(StoreSelectors.getForumSegmentBySchoolId);
  const levels = useRead(StoreSelectors.getForumLevelsBySegmentId);
  const classes = useRead(StoreSelectors.getForumClassesByLevelId);
  const parts: Part[][] = [
    schools.map(({ schoolId: id, name }) => ({ id, name })),
    segments.map(({ segmentId: id, name }) => ({ id, name })),
    levels.map(({ levelId: id, name }) => ({ id, name })),
    classes.map(({ classId: id, name }) => ({ id, name })),
  ];
  const isLoading = [
    useAsked('FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_ATTEMPT').isLoading,
    useAsked('FORUM_GET_SEGMENT_BY_SCHOOL_ID_ATTEMPT').isLoading,
    useAsked('FORUM_GET_LEVEL_BY_SEGMENT_ID_ATTEMPT').isLoading,
    useAsked('FORUM_GET_CLASS_BY_LEVEL_ID_ATTEMPT').isLoading,
  ];
  const loadBelow = [
    ActionCreators.forumGetSegmentBySchoolIdAttempt,
    ActionCreators.forumGetLevelBySegmentIdAttempt,
    ActionCreators.forumGetClassByLevelIdAttempt,
  ];
  const choose = (step: number, id: Id) => {
    const above = way.slice(0, step);
    if (way[step] === id) return onChange(above);
    onChange([...above, id]);
    const load = loadBelow[step];
    if (load) send(load(id));
  };

  return TITLES.map((title, step) => {
    const list = parts[step] ?? [];
    let content = (
      <View style={step === LEVEL ? styles.levels : styles.chips}>
        {list.map(({ id, name }) => (
          <Chip
            key={id}
            name={name}
            isChosen={way[step] === id}
            isRound={step === LEVEL}
            onPress={() => choose(step, id)}
          />
        ))}
      </View>
    );
    if (list.length === 0) content = <Text style={styles.hint}>{`No ${title} Available`}</Text>;
    if (isLoading[step]) content = <Spinner />;
    if (way.length < step) {
      content = <Text style={styles.hint}>{`Please Select a ${TITLES[step - 1]} First`}</Text>;
    }
    return (
      <View key={title} style={styles.section}>
        <Text role="heading" aria-level={3} style={styles.heading}>
          {title}
        </Text>
        {content}
      </View>
    );
  });
}

type ChipProps = { name?: string; isChosen: boolean; isRound: boolean; onPress: () => void };

const Chip = ({ name, isChosen, isRound, onPress }: ChipProps) => (
  <Touch role="radio" aria-checked={isChosen} onPress={onPress}>
    <View style={[styles.chip, isRound && styles.round, isChosen && styles.chosen]}>
      <Text style={[styles.chipText, isChosen && styles.chosenText]}>{name}</Text>
    </View>
  </Touch>
);

const styles = StyleSheet.create({
  window: { flex: 1, width: '100%', flexDirection: 'row' },
  strip: { flex: 1, backgroundColor: 'rgba(0,0,0,0.6)' },
  panel: {
    width: '85%',
    maxWidth: Look.width.sheet,
    backgroundColor: Colors.white,
  },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.s,
    paddingVertical: Look.space.s,
    paddingLeft: Look.space.l,
    paddingRight: Look.space.xs,
  },
  icon: { width: 22, height: 22 },
  title: { ...textStyles.title, flex: 1 },
  body: { gap: Look.space.l, paddingHorizontal: Look.space.l, paddingBottom: Look.space.l },
  section: { alignItems: 'flex-start', gap: Look.space.xs },
  heading: { ...textStyles.strong, width: '100%', paddingBottom: Look.space.xs, ...Look.ruled },
  hint: { ...textStyles.text, color: Colors.textSecondary, paddingVertical: Look.space.s },
  chips: { alignItems: 'flex-start' },
  levels: { flexDirection: 'row', flexWrap: 'wrap' },
  chip: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 16,
    backgroundColor: '#efefef',
  },
  round: {
    minWidth: 32,
    alignItems: 'center',
    paddingHorizontal: Look.space.xs,
    borderWidth: 1,
    borderColor: '#cbcbcb',
  },
  chosen: { borderColor: Colors.skyBlue, backgroundColor: Colors.skyBlue },
  chipText: { ...textStyles.text, color: '#555555' },
  chosenText: { color: Colors.white },
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: Look.space.m,
    padding: Look.space.m,
    borderTopWidth: 1,
    borderTopColor: Look.line,
  },
  apply: { flexGrow: 1 },
});
