import { useEffect, useEffectEvent, useRef } from 'react';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import type { ForumRequest } from './state/ForumState';

export const useIsAsking = (request: ForumRequest) =>
  useRead((state) => !!StoreSelectors.getForumIsFetching(state)[request]);

/** Goes on when a request has its answer, or has failed. */
export function useRequestEnd(request: ForumRequest, onEnd: (hasFailed: boolean) => void) {
  const isAsking = useIsAsking(request);
  const hasFailed = useRead(StoreSelectors.getForumHasFailed, request);
  const wasAsking = useRef(isAsking);
  const changed = useEffectEvent(() => {
    if (wasAsking.current && !isAsking) onEnd(hasFailed);
    wasAsking.current = isAsking;
  });
  useEffect(() => changed(), [isAsking]);
}
