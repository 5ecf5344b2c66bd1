import type { Browser, Page } from '@playwright/test';
import { measureSlowness } from './speed.ts';

type TraceEvent = {
  name: string;
  tid: number;
  pid: number;
  tdur?: number;
  args?: { name?: string };
};

/** If the browser's trace has fewer tasks, it is incomplete, because each keystroke and each scroll event is a task. */
const MIN_TASKS = 50;

/**
 * Returns the time of the page's longest task during `action`, in ms of processor time on a fast computer. Time used by
 * other programs doesn't count.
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
  if (tasks.length < MIN_TASKS) throw new Error('The browser has reported too few tasks');
  const slowness = (slownessBefore + (await measureSlowness(page))) / 2;
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000 / slowness;
}
