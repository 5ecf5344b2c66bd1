import { useEffect, useEffectEvent } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import type { ScreenProps } from '../shell/navigation/NavActions';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useMountEffect, useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { useRequestStatus } from '../shell/store/usePendingRequest';
import { Look } from '../shell/theme';
import { EmptyPage } from '../widgets/EmptyPage';
import { Page } from '../widgets/Page';
import { PageSpinner } from '../widgets/Spinner';
import { AssessmentTaskCard } from './AssessmentTaskCard';

const [OWNER, EDUCATOR] = [1, 2];
const NOT_FOUND = 'This assessment is not on this device.';

/** Shows the tasks of an assessment. Learners can answer them, educators see the model answers. */
export function PlannerAssessmentScreen({ params }: ScreenProps<'plannerAssessment'>) {
  const { assessmentId, sessionId } = params;
  const send = useSend();
  const assessment = useRead(StoreSelectors.getAssessment, assessmentId, sessionId);
  const tasks = useRead(StoreSelectors.getAssessmentItems, assessmentId, sessionId);
  // The user's role comes from the server's record, not from the page's parameters: anybody could set those in a link.
  const userType = assessment?.SessionUserType;
  const sessionUserId = assessment?.SessionUserId ?? params.sessionUserId;
  const isFacilitator = sessionId > 0 && (userType === OWNER || userType === EDUCATOR);

  const { isLoading } = useRequestStatus('ASSESSMENT_GET_ALL_ATTEMPT');
  const loadAssessments = () => void send(ActionCreators.AssessmentGetAllAttempt());
  // A notification may have opened an assessment that is newer than the loaded list.
  useMountEffect(() => {
    if (!assessment) loadAssessments();
  });

  const loadAnswers = useEffectEvent(() => {
    const ids = tasks.map(({ Id }) => Id);
    send(ActionCreators.assessmentFetchAnswers(sessionId, ids, assessmentId, sessionUserId));
    // The educator may have commented since the comments were last loaded.
    send(ActionCreators.assessmentListCommentsAttempt());
  });
  const canAnswer = tasks.length > 0 && !isFacilitator;
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  useEffect(() => {
    if (canAnswer) loadAnswers();
  }, [canAnswer, isOnline]);

  return (
    <Page>
      <FlatList
        data={tasks}
        keyExtractor={({ Id }) => String(Id)}
        initialNumToRender={3}
        // For educators, the page has no focusable control. The list itself must then be focusable, so that it can be
        // scrolled with the keyboard.
        tabIndex={isFacilitator ? 0 : undefined}
        automaticallyAdjustKeyboardInsets
        keyboardShouldPersistTaps="handled"
        style={styles.fill}
        contentContainerStyle={styles.list}
        renderItem={({ item, index }) => (
          <AssessmentTaskCard
            task={item}
            number={index + 1}
            assessmentId={assessmentId}
            sessionId={sessionId}
            sessionUserId={sessionUserId}
            isFacilitator={isFacilitator}
          />
        )}
        ListEmptyComponent={
          isLoading ? (
            <PageSpinner />
          ) : (
            <EmptyPage icon="clipboard-list" text={NOT_FOUND} onRetry={loadAssessments} />
          )
        }
      />
    </Page>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  list: { flexGrow: 1, ...Look.column.read, padding: Look.space.l },
});
