import { useRead } from '../shell/hooks';
import { StoreSelectors } from '../shell/StoreSelectors';
import { Database } from '../storage/Database';
import { JOB_TYPE_END_OVERALL_TIMER, readJob } from '../storage/JobTypes';

/** Whether the end of the timed lesson waits to be sent. */
export function useIsHandingIn(leId: number, sessionId: number) {
  const roleKey = useRead(StoreSelectors.getUserGroupExtId) ?? '';
  // Each run of the queue may have sent it, and an end without a network shows in the timer alone.
  useRead(StoreSelectors.getAppBgActivity);
  useRead(StoreSelectors.getLeTimer, sessionId, leId);
  return Database.fetchEntities('BgTask', {
    type: JOB_TYPE_END_OVERALL_TIMER,
    createdBy: roleKey,
  }).some((task) => {
    const job = readJob(task);
    return (
      job?.type === JOB_TYPE_END_OVERALL_TIMER &&
      job.data.leId === leId &&
      job.data.sessionId === sessionId
    );
  });
}
