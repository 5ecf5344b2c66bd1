// Devices' clocks are wrong by minutes or by years, and are changed while the app runs. What is timed, and the date of what
// somebody writes, go by the services' clock: each of their answers tells it.

/** How far it is ahead of this device's. */
let lead = 0;
let keep = (_lead: number) => {};

/** In milliseconds since 1970. */
export const now = () => Date.now() + lead;

/** What the last launch knew holds until a service answers: a lesson may be started without a network. */
export function startClock(known: number, keepLead: (lead: number) => void): void {
  lead = known;
  keep = keepLead;
}

/** Services tell their time to the second. */
const SECOND = 1000;

/** The service looked at its clock at some moment since it was asked. */
export function hearTime(told: string | null | undefined, askedAt: number): void {
  const time = Date.parse(told ?? '');
  const here = Date.now();
  const fits = (clock: number) => clock >= time - SECOND && clock <= time + here - askedAt + SECOND;
  if (Number.isNaN(time) || fits(now())) return;
  lead = fits(here) ? 0 : time - here;
  keep(lead);
}
