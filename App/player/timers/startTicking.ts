import { api } from '../../services/clients';
import { serverNow } from '../../services/clock';

/** A busy device may tick late, but never by more than this. */
const MAX_TICK_GAP_MS = 10_000;

/**
 * Calls `tick` repeatedly, and returns a function that stops it. After a gap, the device was asleep or its clock was
 * changed. The server's time is then requested first, so that no timer ends too early.
 */
export function startTicking(tick: () => void, ms: number): () => void {
  let last = serverNow();
  let isSyncing = false;
  const checkClock = async () => {
    if (isSyncing) return;
    if (Math.abs(serverNow() - last) > MAX_TICK_GAP_MS) {
      isSyncing = true;
      await api.user.hello(); // every reply contains the server's time
      isSyncing = false;
    }
    last = serverNow();
    if (!isStopped) tick();
  };
  let isStopped = false;
  const interval = setInterval(() => void checkClock(), ms);
  return () => {
    isStopped = true;
    clearInterval(interval);
  };
}
