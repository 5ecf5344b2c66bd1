import { useEffect, useState } from 'react';
import { now } from '../services/clock';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { readServerDate } from '../storage/serverDate';

/** A suspension counts as over this many seconds before its end. */
const GRACE = 15;
const SECOND = 1000;
/** Longest delay that `setTimeout` supports: with a longer one, it would fire at once. */
const LONGEST = 2 ** 31 - 1;

/**
 * `until` is the end of the suspension in milliseconds since 1970, or undefined. `isSuspended` and `mayWrite` are both
 * false until the user's forum profile has been loaded.
 */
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
