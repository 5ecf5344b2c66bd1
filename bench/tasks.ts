import type { Browser, Page } from '@playwright/test';
import { measureSlowness } from './speed.ts';

type TraceEvent = {
  name: string;
  tid: number;
  pid: number;
  tdur?: number;
  args?: { name?: string };
};

/** With fewer tasks, the browser's trace is incomplete: each keystroke and each turn of the mouse wheel is a task. */
const MIN_TASKS = 50;

/**
 * Returns the longest task of a page during `act`, in ms of processor time on a fast computer. Time that other programs
 * use meanwhile doesn't count.
 */
export async function measureLongestTask(
  browser: Browser,
  page: Page,
  action: () => Promise<void>,
) {
  const slownessBefore = await measureSlowness(page);
  await browser.startTracing(page, { categories: ['toplevel', '__metadata'] });
  await action();
  const trace = (await browser.stopTracing()).toString();
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(trace);
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}.${tid}`;
  const pageThreads = traceEvents
    .filter(({ args }) => args?.name === 'CrRendererMain')
    .map(threadOf);
  const tasks = traceEvents.filter(
    (event) =>
      event.name === 'ThreadControllerImpl::RunTask' && pageThreads.includes(threadOf(event)),
  );
  if (tasks.length < MIN_TASKS) throw new Error('The browser has told nothing of its tasks');
  const slowness = (slownessBefore + (await measureSlowness(page))) / 2;
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000 / slowness;
}
