// Devices' clocks are wrong by minutes or by years, and are changed while the app runs. What is timed, and the date of what
// somebody writes, go by the services' clock: each of their answers tells it.

/** How far it is ahead of this device's. */
let lead = 0;
let keep = (_lead: number) => {};

/** In milliseconds since 1970. */
export const now = () => Date.now() + lead;

/** What the last launch knew holds until a service answers: a lesson may be started without a network. */
export function startClock(known: number, keepLead: (lead: number) => void): void {
  keep = keepLead;
  if (lead) keep(lead);
  else lead = known;
}

/** They tell their time to the second, and are not quite of one mind. */
const SLACK = 3000;

/** The service looked at its clock at some moment between the question and its answer. */
export function hearTime(told: unknown, askedAt: number, cameAt: number): void {
  const text = String(told);
  // Without a zone it is UTC, with more digits than every engine reads.
  const time = Date.parse(text.endsWith('GMT') ? text : `${text.slice(0, 19)}Z`);
  const fits = (ahead: number) => askedAt + ahead <= time + SLACK && cameAt + ahead >= time - SLACK;
  if (Number.isNaN(time) || fits(lead)) return;
  lead = fits(0) ? 0 : time - cameAt;
  keep(lead);
}
