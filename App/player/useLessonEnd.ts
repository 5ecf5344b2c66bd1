import { formatISO } from 'date-fns/formatISO';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { readTimerTime } from './lessonRules';

/** Called once when the lesson's timer ends while the page is open; cut short when there was time left. */
export function useLessonEnd(
  sessionId: number,
  leId: number,
  onEnd: (endTime: string, isCutShort: boolean) => void,
) {
  const timer = useRead(StoreSelectors.getLeTimer, sessionId, leId);
  const before = useRef(timer);
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const { timerStatus, endTime } = before.current;
    before.current = timer;
    if (timerStatus === 2 && timer.timerStatus === 3)
      end(
        formatISO(readTimerTime(timer.endTime) ?? Date.now()),
        (readTimerTime(endTime) ?? 0) > Date.now(),
      );
  }, [timer]);
}
