import { api } from '../../services/clients';
import { serverNow } from '../../services/clock';

/**
 * A longer gap between two ticks means that the device was asleep or its clock was changed. A device that is only busy
 * is never that late.
 */
const MAX_TICK_GAP_MS = 10_000;

/**
 * Calls `tick` repeatedly, and returns a function that stops this. After a long gap between two ticks, requests the
 * server's time first, so that a wrong clock doesn't end a timer too early.
 */
export function startTicking(tick: () => void, intervalMs: number): () => void {
  let lastTickAt = serverNow();
  let isSyncing = false;
  const handleInterval = async () => {
    if (isSyncing) return;
    if (Math.abs(serverNow() - lastTickAt) > MAX_TICK_GAP_MS) {
      isSyncing = true;
      // The request corrects the clock, because every reply contains the server's time.
      await api.user.hello();
      isSyncing = false;
    }
    lastTickAt = serverNow();
    if (!isStopped) tick();
  };
  let isStopped = false;
  const interval = setInterval(() => void handleInterval(), intervalMs);
  return () => {
    isStopped = true;
    clearInterval(interval);
  };
}
