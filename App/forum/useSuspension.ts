import { useEffect, useState } from 'react';
import { serverNow } from '../services/clock';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { readServerDate } from '../storage/serverDate';

/** The user may write again this many seconds before the end of the suspension. */
const GRACE_SECONDS = 15;
const SECOND_MS = 1000;
/** The longest delay that `setTimeout` supports. With a longer delay, the callback would run at once. */
const MAX_TIMEOUT_MS = 2 ** 31 - 1;

/**
 * Tells whether the user is suspended from the forum. Returns `endsAt`, the end of the suspension in milliseconds since
 * 1970 (undefined if there is none), `isSuspended`, and `mayWrite`, which is false during a suspension and until the
 * user's forum profile has been loaded.
 */
export function useSuspension() {
  const hasForumProfile = !!useRead(StoreSelectors.getForumUserId);
  const suspensionEnd = useRead(StoreSelectors.getForumUserSuspensionTime);
  const [checkedAt, setCheckedAt] = useState(serverNow);
  const endsAt = readServerDate(suspensionEnd, 'Z')?.getTime();
  const secondsLeft = endsAt === undefined ? 0 : Math.trunc((endsAt - checkedAt) / SECOND_MS);
  const isSuspended = secondsLeft > GRACE_SECONDS;

  useEffect(() => {
    if (endsAt === undefined) return;
    const delayMs = Math.max(0, endsAt - serverNow() - GRACE_SECONDS * SECOND_MS);
    const timer = setTimeout(() => setCheckedAt(serverNow()), Math.min(delayMs, MAX_TIMEOUT_MS));
    return () => clearTimeout(timer);
  }, [endsAt]);
  return { endsAt, isSuspended, mayWrite: hasForumProfile && !isSuspended };
}
