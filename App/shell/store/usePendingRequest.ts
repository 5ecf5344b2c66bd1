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
  const { running, ended, problem, fieldErrors } = useRead(
    StoreSelectors.getWork,
    typeOrRequestKey,
  );
  const handledEndCount = useRef(ended);
  const callOnEnd = useEffectEvent(() => {
    if (ended > handledEndCount.current) onEnd(problem, fieldErrors);
    handledEndCount.current = ended;
  });
  useEffect(() => callOnEnd(), [ended]);
  return running > 0;
}

/** `problem` is the error message of the last request of this type; '' if that request hasn't failed. */
export function useRequestStatus(attempt: AppAction['type']) {
  const { running, problem } = useRead(StoreSelectors.getWork, attempt);
  return { isLoading: running > 0, problem };
}
