// The server's clock, which is read from the replies. Timers and the dates of what users write must use it: a device's
// own clock may be wrong by minutes or years, or be changed while the app is running.

/** How far the server's clock is ahead of the device's, in milliseconds. */
let offsetMs = 0;
let saveOffset = (_offsetMs: number) => {};

/** The server's time, in milliseconds since 1970. */
export const serverNow = () => Date.now() + offsetMs;

/**
 * `savedOffset` is used until the first reply, because a lesson with a timer may be started offline. `saveNewOffset` is
 * called whenever the offset changes.
 */
export function startClock(savedOffset: number, saveNewOffset: (offsetMs: number) => void): void {
  saveOffset = saveNewOffset;
  if (offsetMs) saveOffset(offsetMs);
  else offsetMs = savedOffset;
}

/** The servers send their time in whole seconds, and their clocks differ slightly. */
const TOLERANCE_MS = 3000;

/**
 * Corrects the offset if it doesn't fit the time in a reply. The server has read its clock at some moment between the
 * request (`sentAt`) and the reply (`receivedAt`).
 */
export function correctClock(serverTime: unknown, sentAt: number, receivedAt: number): void {
  const text = String(serverTime);
  // A time from the body is in UTC, but without a time zone, and has more decimals than some browsers can read.
  const time = Date.parse(text.endsWith('GMT') ? text : `${text.slice(0, 19)}Z`);
  const isPossible = (offset: number) =>
    sentAt + offset <= time + TOLERANCE_MS && receivedAt + offset >= time - TOLERANCE_MS;
  if (Number.isNaN(time) || isPossible(offsetMs)) return;
  offsetMs = isPossible(0) ? 0 : time - receivedAt;
  saveOffset(offsetMs);
}
