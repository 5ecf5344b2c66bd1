import { useEffect, useState } from 'react';
import { serverNow } from '../../services/clock';
import { parseTimerTime } from '../lessonRules';
import { startTicking } from './startTicking';

const secondsUntil = (end: number | undefined) =>
  end === undefined ? undefined : Math.max(0, Math.trunc((end - serverNow()) / 1000));

/**
 * Returns the seconds until `endTime`, or undefined without an `endTime`. They are calculated from the clock, not
 * counted down: there may be no ticks while the app is in the background, and the learner would gain time.
 */
export function useSecondsLeft(endTime: string | undefined) {
  const end = parseTimerTime(endTime);
  const [secondsLeft, setSecondsLeft] = useState(() => secondsUntil(end));
  useEffect(() => {
    const tick = () => {
      const seconds = secondsUntil(end);
      setSecondsLeft(seconds);
      if (!seconds) stop();
    };
    const stop = startTicking(tick, 250);
    tick();
    return stop;
  }, [end]);
  return end === undefined ? undefined : (secondsLeft ?? secondsUntil(end));
}
