import { useEffect, useState } from 'react';
import { serverNow } from '../services/clock';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { readServerDate } from '../storage/serverDate';

/** A suspension counts as over this many seconds before its end. */
const GRACE_SECONDS = 15;
const SECOND_MS = 1000;
/** Longest delay that `setTimeout` supports: with a longer one, it would fire at once. */
const MAX_TIMEOUT_MS = 2 ** 31 - 1;

/**
 * `endsAt` is the end of the suspension in milliseconds since 1970, or undefined. `isSuspended` and `mayWrite` are both
 * false until the user's forum profile has been loaded.
 */
export function useSuspension() {
  const isKnown = !!useRead(StoreSelectors.getForumUserId);
  const time = useRead(StoreSelectors.getForumUserSuspensionTime);
  const [checkedAt, setCheckedAt] = useState(serverNow);
  const endsAt = readServerDate(time, 'Z')?.getTime();
  const secondsLeft = endsAt === undefined ? 0 : Math.trunc((endsAt - checkedAt) / SECOND_MS);
  const isSuspended = secondsLeft > GRACE_SECONDS;

  useEffect(() => {
    if (endsAt === undefined) return;
    const delayMs = Math.max(0, endsAt - serverNow() - GRACE_SECONDS * SECOND_MS);
    const timer = setTimeout(() => setCheckedAt(serverNow()), Math.min(delayMs, MAX_TIMEOUT_MS));
    return () => clearTimeout(timer);
  }, [endsAt]);
  return { endsAt, isSuspended, mayWrite: isKnown && !isSuspended };
}
