import { useEffect, useEffectEvent } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import type { ScreenProps } from '../shell/navigation/NavActions';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useOpening, useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Look } from '../shell/theme';
import { EmptyPage } from '../widgets/EmptyPage';
import { Page } from '../widgets/Page';
import { AssessmentTaskCard } from './AssessmentTaskCard';

const [OWNER, EDUCATOR] = [1, 2];
const NOT_THERE = 'This assessment is not on this device.';

/** The tasks of one assessment: to answer, or with their model answers for whoever leads the session. */
export function PlannerAssessmentScreen({ params }: ScreenProps<'plannerAssessment'>) {
  const { assessmentId, sessionId } = params;
  const send = useSend();
  const assessment = useRead(StoreSelectors.getAssessment, assessmentId, sessionId);
  const tasks = useRead(StoreSelectors.getAssessmentItems, assessmentId, sessionId);
  // Anybody can write a link: who the user is here, only the server's record says.
  const type = assessment?.SessionUserType;
  const sessionUserId = assessment?.SessionUserId ?? params.sessionUserId;
  const isFacilitator = sessionId > 0 && (type === OWNER || type === EDUCATOR);

  const getAll = () => void send(ActionCreators.AssessmentGetAllAttempt());
  // A message may tell of a task that was set a minute ago.
  useOpening(() => {
    if (!assessment) getAll();
  });

  const load = useEffectEvent(() => {
    const ids = tasks.map(({ Id }) => Id);
    send(ActionCreators.assessmentFetchAnswers(sessionId, ids, assessmentId, sessionUserId));
    // The educator may have said something since the plans were listed.
    send(ActionCreators.assessmentListCommentsAttempt());
  });
  const isAnswering = tasks.length > 0 && !isFacilitator;
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  useEffect(() => {
    if (isAnswering) load();
  }, [isAnswering, isOnline]);

  return (
    <Page>
      <FlatList
        data={tasks}
        keyExtractor={({ Id }) => String(Id)}
        initialNumToRender={3}
        // An educator finds no control here by which a low window would scroll.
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
        ListEmptyComponent={<EmptyPage icon="clipboard-list" text={NOT_THERE} onRetry={getAll} />}
      />
    </Page>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  list: { flexGrow: 1, ...Look.column.read, padding: Look.space.l },
});
