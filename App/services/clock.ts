// The server's clock, which the app reads from the server's replies. Use it for timers and for the dates of texts that
// users write, because a device's own clock may be wrong by years, or be changed while the app is running.

/** How far the server's clock is ahead of the device's, in milliseconds. */
let offsetMs = 0;
let saveOffset = (_offsetMs: number) => {};

/** The current time of the server's clock, in milliseconds since 1970. */
export const serverNow = () => Date.now() + offsetMs;

/**
 * Uses `savedOffset` until the server's first reply, because the user may start a lesson with a timer offline. Calls
 * `saveNewOffset` whenever the offset changes.
 */
export function startClock(savedOffset: number, saveNewOffset: (offsetMs: number) => void): void {
  saveOffset = saveNewOffset;
  if (offsetMs) saveOffset(offsetMs);
  else offsetMs = savedOffset;
}

/** Smaller differences are ignored: the servers send their time in whole seconds, and their clocks differ slightly. */
const TOLERANCE_MS = 3000;

/**
 * Corrects the offset if it contradicts the time in a reply. The server has read its clock at some moment between
 * `sentAt` and `receivedAt`, the times of the request and the reply on the device's clock.
 */
export function correctClock(serverTime: unknown, sentAt: number, receivedAt: number): void {
  const text = String(serverTime);
  // The `Date` header ends with "GMT". A time from the reply's body is in UTC, too, but names no time zone, and has
  // more decimals than some browsers can parse.
  const time = Date.parse(text.endsWith('GMT') ? text : `${text.slice(0, 19)}Z`);
  const isPossible = (offset: number) =>
    sentAt + offset <= time + TOLERANCE_MS && receivedAt + offset >= time - TOLERANCE_MS;
  if (Number.isNaN(time) || isPossible(offsetMs)) return;
  offsetMs = isPossible(0) ? 0 : time - receivedAt;
  saveOffset(offsetMs);
}
