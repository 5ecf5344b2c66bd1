import { api } from '../../services/clients';
import { now } from '../../services/clock';

/** Busy devices tick late, but not by so much. */
const LEAP = 10_000;

/**
 * Looks again and again at what is timed, and answers how to end it. Where the time leaps, the device has slept or somebody
 * has changed its clock: the services know which, and until they were asked nobody's time is over.
 */
export function startTicking(tick: () => void, ms: number): () => void {
  let last = now();
  let isAsking = false;
  const look = async () => {
    if (isAsking) return;
    if (Math.abs(now() - last) > LEAP) {
      isAsking = true;
      await api.user.hello(); // each answer tells the time
      isAsking = false;
    }
    last = now();
    if (!isEnded) tick();
  };
  let isEnded = false;
  const ticking = setInterval(() => void look(), ms);
  return () => {
    isEnded = true;
    clearInterval(ticking);
  };
}
