import { UTCDateMini as UTCDate } from '@date-fns/utc/date/mini';
import { format } from 'date-fns/format';
import { getUnixTime } from 'date-fns/getUnixTime';
import { useEffect, useState } from 'react';
import { StyleSheet, View, VirtualizedList } from 'react-native';
import type { ScreenProps } from '../../shell/navigation/NavActions';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useMountEffect, useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Look } from '../../shell/theme';
import type { Assessment, PlanEntity } from '../../storage/records';
import { EmptyPage } from '../../widgets/EmptyPage';
import { FLOATING_BUTTON_SPACE, FloatingButton } from '../../widgets/FloatingButton';
import { Icon } from '../../widgets/Icon';
import { showAlert } from '../../widgets/layers/showAlert';
import { SwipeableDeleteButton } from '../../widgets/lists/SwipeableButtons';
import { SwipeRow } from '../../widgets/lists/SwipeRow';
import { Page } from '../../widgets/Page';
import { PageSpinner } from '../../widgets/Spinner';
import { Touch } from '../../widgets/Touch';
import { PlanCover } from '../PlanCover';
import { PlanExport } from '../PlanExport';
import { addDaysTo, countDays, dayAt, keyOfReference } from '../state/planRecords';
import { PlanDayRow } from './PlanDayRow';

type Props = ScreenProps<'plannerDay'>;

/** Role ids of parents and of organisers of trips. */
const TRAVELLER_ROLE_IDS = ['3', '10'];

export function PlannerDayScreen({ params }: Props) {
  const send = useSend();
  const plan = useRead(StoreSelectors.getPlannerPlan, keyOfReference(params.plan));
  const isFetching = useRead(StoreSelectors.getPlannerIsFetching);
  const isMissing = !plan;
  // If the page was opened from another feature, the plans may not have been loaded yet.
  useEffect(() => {
    if (isMissing) send(ActionCreators.plannerGetAllAttempt());
  }, [isMissing, send]);

  return (
    <Page>
      {plan && <PlanDays plan={plan} params={params} />}
      {!plan && isFetching && <PageSpinner />}
      {!plan && !isFetching && (
        <EmptyPage
          isFailed
          text="This plan is not on your device."
          onRetry={() => send(ActionCreators.plannerGetAllAttempt())}
        />
      )}
      <PlanExport planId={plan?.Id} />
    </Page>
  );
}

function PlanDays({ plan, params }: { plan: PlanEntity; params: Props['params'] }) {
  const send = useSend();
  const roles = useRead(StoreSelectors.getUserRole) ?? [];
  const { plan: planReference, sessionId, isCreating = false } = params;
  const assessments = useRead((state) =>
    StoreSelectors.getAssessments(state).filter(
      ({ SessionId }) => !!sessionId && SessionId === sessionId,
    ),
  );
  const areAssessmentsLoaded = useRead(StoreSelectors.getAssessmentsLoaded);
  useMountEffect(() => {
    if (sessionId && !areAssessmentsLoaded) send(ActionCreators.AssessmentGetAllAttempt());
  });
  const isTraveller = roles.some((role) => TRAVELLER_ROLE_IDS.includes(String(role)));

  const addDay = () => {
    const EndDate = addDaysTo(plan.EndDate, 1);
    send(ActionCreators.plannerEditPlanAttempt({ ...plan, EndDate, IsAddDay: true }));
  };
  const header = (
    <>
      <PlanCover plan={plan} height={200}>
        {isCreating && (
          <Touch
            aria-label="Edit plan"
            onPress={() => send(ActionCreators.navToEditPlan(plan))}
            style={styles.edit}
          >
            <Icon name="pencil" />
          </Touch>
        )}
      </PlanCover>
      <PlanDayRow
        text={isTraveller ? 'Trip Information & Documents' : 'Introduction'}
        onPress={() =>
          send(ActionCreators.navToPlannerIntro(planReference.planId, sessionId, plan))
        }
      />
    </>
  );
  const assessmentRows = assessments.map((assessment) => (
    <AssessmentRow
      key={`${assessment.AssessmentId}-${assessment.SessionId}`}
      assessment={assessment}
      sessionId={sessionId}
    />
  ));
  /**
   * Height of the first row. All rows have the same height, so the list can scroll to any row without rendering the
   * rows above it.
   */
  const [rowHeight, setRowHeight] = useState(60);
  return (
    <View style={styles.scroll}>
      <VirtualizedList
        data={plan}
        getItemCount={countDays}
        getItem={dayAt}
        keyExtractor={(day) => day}
        getItemLayout={(_, index) => ({ length: rowHeight, offset: rowHeight * index, index })}
        renderItem={({ item: day, index }) => (
          <View onLayout={({ nativeEvent }) => index || setRowHeight(nativeEvent.layout.height)}>
            <DayRow plan={plan} day={day} number={index + 1} params={params} />
          </View>
        )}
        ListHeaderComponent={header}
        ListFooterComponent={<>{assessmentRows}</>}
        style={styles.scroll}
        contentContainerStyle={styles.content}
      />
      {isCreating && (
        <FloatingButton
          label="Change days"
          icon="pencil"
          actions={[{ text: 'Add Day', icon: 'plus', onPress: addDay }]}
        />
      )}
    </View>
  );
}

type DayProps = { plan: PlanEntity; day: string; number: number; params: Props['params'] };

function DayRow({ plan, day, number, params }: DayProps) {
  const send = useSend();
  const { plan: planReference, sessionId, isCreating } = params;
  const date = new UTCDate(day);
  const open = () =>
    send(
      ActionCreators.navToPlannerEvents(
        planReference,
        sessionId,
        isCreating,
        number,
        getUnixTime(date),
      ),
    );
  const askToDelete = async () => {
    const choice = await showAlert(
      'Deleting day',
      'You are about to delete all items permanently. Are you sure you want to proceed?',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'OK', style: 'destructive' },
      ],
    );
    if (choice === 'OK') send(ActionCreators.plannerDeletePlanDayAttempt(plan, day));
  };
  const actions = [{ Button: SwipeableDeleteButton, onPress: () => void askToDelete() }];
  return (
    <SwipeRow actions={isCreating ? actions : []} name={`Day ${number}`}>
      <PlanDayRow
        text={`Day ${number}`}
        subtitle={format(date, 'EEEE, d MMMM yyyy')}
        onPress={open}
      />
    </SwipeRow>
  );
}

type AssessmentProps = { assessment: Assessment; sessionId: number | undefined };

function AssessmentRow({ assessment, sessionId = 0 }: AssessmentProps) {
  const send = useSend();
  const {
    AssessmentId,
    SessionId,
    Title = '',
    SessionUserType = 0,
    SessionUserId = 0,
  } = assessment;
  const count = useRead(
    (state) =>
      StoreSelectors.getAssessmentComments(state).filter(
        (each) =>
          !!each.comment && each.assessmentId === AssessmentId && each.sessionId === SessionId,
      ).length,
  );
  const open = ActionCreators.navToPlannerAssessment;
  return (
    <PlanDayRow
      text={`Assessment-${Title}`}
      notificationCount={count}
      onPress={() => send(open(AssessmentId, sessionId, SessionUserType, SessionUserId))}
    />
  );
}

const styles = StyleSheet.create({
  scroll: { flex: 1 },
  content: { ...Look.column.read, paddingBottom: FLOATING_BUTTON_SPACE },
  edit: {
    position: 'absolute',
    top: Look.space.m,
    right: Look.space.m,
    borderRadius: Look.radius.round,
    backgroundColor: Colors.white,
    ...Look.smallShadow,
  },
});
