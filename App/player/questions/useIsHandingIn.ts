import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { JOB_TYPE_END_OVERALL_TIMER } from '../../storage/JobTypes';
import { isTimerQueued } from '../timers/TimerJobs';

/** Whether the lesson's end waits to be sent while its time still runs. */
export function useIsHandingIn(leId: number, sessionId: number) {
  const createdBy = useRead(StoreSelectors.getUserGroupExtId) ?? '';
  // Each run of the queue may have sent it, and an end without a network shows in the timer alone.
  useRead(StoreSelectors.getAppBgActivity);
  const { timerStatus } = useRead(StoreSelectors.getLeTimer, sessionId, leId);
  return (
    timerStatus === 2 && isTimerQueued(JOB_TYPE_END_OVERALL_TIMER, { sessionId, leId, createdBy })
  );
}
