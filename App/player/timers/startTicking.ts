import { api } from '../../services/clients';
import { now } from '../../services/clock';

/** A busy device may tick late, but never by more than this. */
const LEAP = 10_000;

/**
 * Calls `tick` repeatedly, and returns a function that stops it. After a gap, the device was asleep or its clock was
 * changed. The server's time is then requested first, so that no timer ends too early.
 */
export function startTicking(tick: () => void, ms: number): () => void {
  let last = now();
  let isAsking = false;
  const look = async () => {
    if (isAsking) return;
    if (Math.abs(now() - last) > LEAP) {
      isAsking = true;
      await api.user.hello(); // every reply contains the server's time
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
