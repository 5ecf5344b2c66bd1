import { useState } from 'react';
import { Image, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useScreenInsets } from '../../platform/page/screenInsets';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { useRequestStatus } from '../../shell/store/usePendingRequest';
import { Colors, Images, Look } from '../../shell/theme';
import { Button } from '../../widgets/Button';
import { Icon } from '../../widgets/Icon';
import { LoadingButton } from '../../widgets/LoadingButton';
import { Layer } from '../../widgets/layers/Layer';
import { Spinner } from '../../widgets/Spinner';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import type { SchoolFilter } from '../state/chats';

type Id = string | number;
type Option = { id: Id; name?: string };

/** Ids of the selected school, segment, level and class. Shorter if e.g. no class is selected. */
type SchoolPath = readonly Id[];

const STEP_TITLES = ['School', 'Segment', 'Level', 'Class'];
/** Index of "Level" in `STEP_TITLES`. The names of levels are single digits, so they are shown as round chips. */
const LEVEL_STEP = 2;

type AddLearnerFilterModalProps = {
  /** `choice` is undefined if the user has removed the filter. */
  onApply: (choice: SchoolFilter | undefined) => void;
};

/** Opened by the action `uiForumAddLearnerShowFilterModal`. The selection is kept while the dialog is closed. */
export function AddLearnerFilterModal({ onApply }: AddLearnerFilterModalProps) {
  const send = useSend();
  const isOpen = useRead(StoreSelectors.getUiForumAddLearnerShowFilter);
  const [path, setPath] = useState<SchoolPath>([]);
  const { top, bottom } = useScreenInsets();
  const close = () => send(ActionCreators.uiForumAddLearnerShowFilterModal(false));
  const apply = () => {
    // The server expects only the most specific selected id, e.g. of the class. The other ids must be 0.
    const idAt = (step: number) => [step === path.length - 1 ? (path[step] ?? 0) : 0];
    const choice = {
      schoolsId: idAt(0),
      segmentsId: idAt(1),
      levelsId: idAt(2),
      classesId: idAt(3),
    };
    onApply(path.length > 0 ? choice : undefined);
    close();
  };
  return (
    <Layer isOpen={isOpen} placement="full" onClose={close}>
      <View style={styles.window}>
        <Pressable style={styles.backdrop} onPress={close} tabIndex={-1} aria-hidden />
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
            <FilterSteps path={path} onChange={setPath} />
          </ScrollView>
          <View style={styles.foot}>
            <Button kind="text" text="CLEAR FILTER" onPress={() => setPath([])} />
            <View style={styles.apply}>
              <LoadingButton text="Apply" allCaps={false} loading={false} onPress={apply} />
            </View>
          </View>
        </View>
      </View>
    </Layer>
  );
}

function FilterSteps({
  path,
  onChange,
}: {
  path: SchoolPath;
  onChange: (path: SchoolPath) => void;
}) {
  const send = useSend();
  const schools = useRead(StoreSelectors.getForumSchoolsByAccountId);
  const segments = useRead(StoreSelectors.getForumSegmentBySchoolId);
  const levels = useRead(StoreSelectors.getForumLevelsBySegmentId);
  const classes = useRead(StoreSelectors.getForumClassesByLevelId);
  const options: Option[][] = [
    schools.map(({ schoolId: id, name }) => ({ id, name })),
    segments.map(({ segmentId: id, name }) => ({ id, name })),
    levels.map(({ levelId: id, name }) => ({ id, name })),
    classes.map(({ classId: id, name }) => ({ id, name })),
  ];
  const requests = [
    useRequestStatus('FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_ATTEMPT'),
    useRequestStatus('FORUM_GET_SEGMENT_BY_SCHOOL_ID_ATTEMPT'),
    useRequestStatus('FORUM_GET_LEVEL_BY_SEGMENT_ID_ATTEMPT'),
    useRequestStatus('FORUM_GET_CLASS_BY_LEVEL_ID_ATTEMPT'),
  ];
  const loadActions = [
    ActionCreators.forumGetSchoolsByAccountIdAttempt,
    ActionCreators.forumGetSegmentBySchoolIdAttempt,
    ActionCreators.forumGetLevelBySegmentIdAttempt,
    ActionCreators.forumGetClassByLevelIdAttempt,
  ];
  /** Loads the options of a step. `parentId` is the id that is selected in the previous step; the first needs none. */
  const load = (step: number, parentId: Id = 0) => {
    const createAction = loadActions[step];
    if (createAction) send(createAction(parentId));
  };
  const choose = (step: number, id: Id) => {
    const parentIds = path.slice(0, step);
    if (path[step] === id) return onChange(parentIds);
    onChange([...parentIds, id]);
    load(step + 1, id);
  };

  return STEP_TITLES.map((title, step) => {
    const stepOptions = options[step] ?? [];
    let content = (
      <View style={step === LEVEL_STEP ? styles.levels : styles.chips}>
        {stepOptions.map(({ id, name }) => (
          <Chip
            key={id}
            name={name}
            isSelected={path[step] === id}
            isRound={step === LEVEL_STEP}
            onPress={() => choose(step, id)}
          />
        ))}
      </View>
    );
    if (stepOptions.length === 0)
      content = requests[step]?.problem ? (
        <Button kind="text" text="Try again" onPress={() => load(step, path[step - 1])} />
      ) : (
        <Text style={styles.hint}>{`No ${title} Available`}</Text>
      );
    if (requests[step]?.isLoading) content = <Spinner />;
    if (path.length < step) {
      content = <Text style={styles.hint}>{`Please Select a ${STEP_TITLES[step - 1]} First`}</Text>;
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

type ChipProps = { name?: string; isSelected: boolean; isRound: boolean; onPress: () => void };

const Chip = ({ name, isSelected, isRound, onPress }: ChipProps) => (
  <Touch role="radio" aria-checked={isSelected} onPress={onPress}>
    <View style={[styles.chip, isRound && styles.round, isSelected && styles.chosen]}>
      <Text style={[styles.chipText, isSelected && styles.chosenText]}>{name}</Text>
    </View>
  </Touch>
);

const styles = StyleSheet.create({
  window: { flex: 1, width: '100%', flexDirection: 'row' },
  backdrop: { flex: 1, backgroundColor: 'rgba(0,0,0,0.6)' },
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
  heading: {
    ...textStyles.strong,
    width: '100%',
    paddingBottom: Look.space.xs,
    ...Look.bottomBorder,
  },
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
    borderTopColor: Look.dividerColor,
  },
  apply: { flexGrow: 1 },
});
