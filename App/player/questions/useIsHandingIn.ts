import { useMemo } from 'react';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { JOB_TYPE_END_OVERALL_TIMER } from '../../storage/JobTypes';
import { isTimerQueued } from '../timers/TimerJobs';

/** Whether the end of the timed lesson waits to be sent. */
export function useIsHandingIn(leId: number, sessionId: number) {
  const createdBy = useRead(StoreSelectors.getUserGroupExtId) ?? '';
  // Each run of the queue may have sent it, and an end without a network shows in the timer alone.
  const activity = useRead(StoreSelectors.getAppBgActivity);
  const timer = useRead(StoreSelectors.getLeTimer, sessionId, leId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they tell when to look again
  return useMemo(
    () => isTimerQueued(JOB_TYPE_END_OVERALL_TIMER, { sessionId, leId, createdBy }),
    [activity, timer, sessionId, leId, createdBy],
  );
}
