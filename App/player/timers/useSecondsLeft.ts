import { useEffect, useState } from 'react';
import { serverNow } from '../../services/clock';
import { readTimerTime } from '../lessonRules';
import { startTicking } from './startTicking';

const secondsUntil = (end: number | undefined) =>
  end === undefined ? undefined : Math.max(0, Math.trunc((end - serverNow()) / 1000));

/**
 * Returns undefined without an end time. The seconds are calculated from the clock, not counted: a page in the
 * background doesn't tick, and the learner would gain time.
 */
export function useSecondsLeft(endTime: string | undefined) {
  const end = readTimerTime(endTime);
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
