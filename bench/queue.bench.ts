import { join } from 'node:path';
import { createLesson, openQuestion } from '../sandbox/sample/lessonBuilder.ts';
import { lessons } from '../sandbox/sample/lessons.ts';
import { MAPLE_HUB_ID } from '../sandbox/sample/library.ts';
import { PASSWORD } from '../sandbox/sample/people.ts';
import { startSandbox } from '../sandbox/server.ts';
import { questionsOf } from '../sandbox/services/lessons.ts';
import { runTool } from '../scripts/build.ts';
import type { BenchContext, Result } from './run.ts';

const ANSWER_COUNT = 1000;
const LESSON_IDS = [901, 902, 903, 904];

/**
 * Compares sending answers with the job queue and sending them directly. Half of the direct answers are sent before the
 * queued ones and half after them, because the server gets slower with each answer that it stores.
 */
export async function measure({ browser, folder }: BenchContext): Promise<Result[]> {
  const dist = join(folder, 'queue');
  runTool('expo', ['export', '--platform', 'web', '--output-dir', dist, 'bench/queue']);
  const server = await startSandbox({ folder: join(folder, 'queue-sandbox'), dist });
  const act = Array.from({ length: ANSWER_COUNT / 2 }, (_, index) =>
    openQuestion(`Question ${index}`, ''),
  );
  const maps = [{ image: '', points: [{ name: '', position: [0, 0] as [number, number], act }] }];
  for (const id of LESSON_IDS) lessons.set(id, createLesson(id, {}, maps));
  const hub = server.state().hubs.find(({ Id }) => Id === MAPLE_HUB_ID);
  hub?.lessons.push(
    ...LESSON_IDS.map((LeId) => ({ Id: LeId, LeId, IsAllowedLateSubmission: true })),
  );
  const questionIds = LESSON_IDS.flatMap((id) =>
    questionsOf(lessons.get(id))
      .slice(0, ANSWER_COUNT / 2)
      .map((step) => step.Id),
  );

  const page = await browser.newPage();
  await page.goto(server.origin);
  const app = await page.evaluateHandle(([name, password]) => window.queue.start(name, password), [
    'mateo@maple.example',
    PASSWORD,
  ] as const);
  const measureSending = (method: 'sendDirectly' | 'sendThroughQueue', from: number, to: number) =>
    app.evaluate(
      (store, [name, questions, session]) => window.queue[name](store, questions, session),
      [method, questionIds.slice(from, to), MAPLE_HUB_ID] as const,
    );
  const directMsBefore = await measureSending('sendDirectly', 0, ANSWER_COUNT / 2);
  const queuedMs = await measureSending('sendThroughQueue', ANSWER_COUNT / 2, ANSWER_COUNT * 1.5);
  const directMsAfter = await measureSending('sendDirectly', ANSWER_COUNT * 1.5, ANSWER_COUNT * 2);
  await page.close();
  await server.close();
  return [
    {
      name: 'The queue’s own time for each of 1,000 answers',
      value: queuedMs - (directMsBefore + directMsAfter) / 2,
      unit: 'ms',
      max: 10,
    },
  ];
}
