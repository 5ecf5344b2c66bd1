import { useEffect, useEffectEvent, useRef } from 'react';
import type { AppAction } from './ActionCreators';
import { useRead } from './hooks';
import { StoreSelectors } from './StoreSelectors';
import type { FieldErrors } from './WorkSlice';

type OnEnd = (problem: string, fieldErrors?: FieldErrors) => void;

/**
 * Returns whether a request with this action type or request key is running, even if it was started before the page
 * opened. Each time such a request ends, `onEnd` is called with the error message, or with '' after a success.
 */
export function usePendingRequest(typeOrRequestKey: string, onEnd: OnEnd = () => {}) {
  const { runningCount, endedCount, problem, fieldErrors } = useRead(
    StoreSelectors.getRequestStatus,
    typeOrRequestKey,
  );
  const handledEndCount = useRef(endedCount);
  const callOnEnd = useEffectEvent(() => {
    if (endedCount > handledEndCount.current) onEnd(problem, fieldErrors);
    handledEndCount.current = endedCount;
  });
  useEffect(() => callOnEnd(), [endedCount]);
  return runningCount > 0;
}

/** `problem` is the error message of the last request of this type; '' if that request hasn't failed. */
export function useRequestStatus(attempt: AppAction['type']) {
  const { runningCount, problem } = useRead(StoreSelectors.getRequestStatus, attempt);
  return { isLoading: runningCount > 0, problem };
}
