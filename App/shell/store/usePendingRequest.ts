import { useEffect, useEffectEvent, useRef } from 'react';
import type { AppAction } from './ActionCreators';
import { useRead } from './hooks';
import { StoreSelectors } from './StoreSelectors';
import type { FieldErrors } from './WorkSlice';

type OnEnd = (problem: string, fieldErrors?: FieldErrors) => void;

/**
 * Whether a request is running, by its action type or its request key; also one that was started before this page was
 * opened. `onEnd` is called each time it ends, with the error message, or '' if it has succeeded.
 */
export function usePendingRequest(name: string, onEnd: OnEnd = () => {}) {
  const { running, ended, problem, fieldErrors } = useRead(StoreSelectors.getWork, name);
  const handledEnds = useRef(ended);
  const callOnEnd = useEffectEvent(() => {
    if (ended > handledEnds.current) onEnd(problem, fieldErrors);
    handledEnds.current = ended;
  });
  useEffect(() => callOnEnd(), [ended]);
  return running > 0;
}

/** `problem` is the error message of the last request of this type; '' if it didn't fail. */
export function useRequestStatus(attempt: AppAction['type']) {
  const { running, problem } = useRead(StoreSelectors.getWork, attempt);
  return { isLoading: running > 0, problem };
}
