// The server's clock, which is read from the replies. Timers and the dates of what users write must use it: a device's
// own clock may be wrong by minutes or years, or be changed while the app is running.

/** How far the server's clock is ahead of the device's, in milliseconds. */
let lead = 0;
let keep = (_lead: number) => {};

/** The server's time, in milliseconds since 1970. */
export const now = () => Date.now() + lead;

/**
 * `known` is the offset that was saved last time. It is used until the first reply, because a lesson with a timer may
 * be started offline. `keepLead` has to save each new offset.
 */
export function startClock(known: number, keepLead: (lead: number) => void): void {
  keep = keepLead;
  if (lead) keep(lead);
  else lead = known;
}

/** The servers send their time in whole seconds, and their clocks differ slightly. */
const SLACK = 3000;

/**
 * Corrects the offset if it doesn't fit the time in a reply. The server has read its clock at some moment between the
 * request (`askedAt`) and the reply (`cameAt`).
 */
export function hearTime(told: unknown, askedAt: number, cameAt: number): void {
  const text = String(told);
  // A time from the body is in UTC, but without a time zone, and has more decimals than some browsers can read.
  const time = Date.parse(text.endsWith('GMT') ? text : `${text.slice(0, 19)}Z`);
  const fits = (ahead: number) => askedAt + ahead <= time + SLACK && cameAt + ahead >= time - SLACK;
  if (Number.isNaN(time) || fits(lead)) return;
  lead = fits(0) ? 0 : time - cameAt;
  keep(lead);
}
