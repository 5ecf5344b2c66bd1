import { useEffect, useState } from 'react';
import { now } from '../services/clock';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { readServerDate } from '../storage/serverDate';

/** The last moments of a suspension do not count. */
const GRACE = 15;
const SECOND = 1000;
/** No timer runs longer. */
const LONGEST = 2 ** 31 - 1;

/** Until when the user may not write. Before the forum has told who the user is, nobody may: then neither of the two is true. */
export function useSuspension() {
  const isKnown = !!useRead(StoreSelectors.getForumUserId);
  const time = useRead(StoreSelectors.getForumUserSuspensionTime);
  const [seenAt, setSeenAt] = useState(now);
  const until = readServerDate(time, 'Z')?.getTime();
  const left = until === undefined ? 0 : Math.trunc((until - seenAt) / SECOND);
  const isSuspended = left > GRACE;

  useEffect(() => {
    if (until === undefined) return;
    const wait = Math.max(0, until - now() - GRACE * SECOND);
    const timer = setTimeout(() => setSeenAt(now()), Math.min(wait, LONGEST));
    return () => clearTimeout(timer);
  }, [until]);
  return { until, isSuspended, mayWrite: isKnown && !isSuspended };
}
