import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { JOB_TYPE_END_OVERALL_TIMER } from '../../storage/JobTypes';
import { isTimerJobQueued } from '../timers/TimerJobs';

/** Whether the learner has submitted a timed lesson before its time is up, and the submission is still queued. */
export function useIsSubmitting(leId: number, sessionId: number) {
  const createdBy = useRead(StoreSelectors.getUserGroupExtId) ?? '';
  // A change in the job queue causes no re-render. So re-render whenever the queue starts or stops running.
  useRead(StoreSelectors.getAppBgActivity);
  const { timerStatus } = useRead(StoreSelectors.getLeTimer, sessionId, leId);
  return (
    timerStatus === 2 &&
    isTimerJobQueued(JOB_TYPE_END_OVERALL_TIMER, { sessionId, leId, createdBy })
  );
}
