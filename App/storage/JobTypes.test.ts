import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Database } from './Database';

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  Database.setLastCreatedAt();
});
afterEach(() => {
  vi.useRealTimers();
});

const readNewJob = (job: Parameters<typeof Database.insertEntity<'BgTask'>>[1]) =>
  Database.readJob({ retryCount: 0, ...job });

test('readJob returns a stored job, or undefined if the data of the job is invalid', () => {
  const timer = { sessionId: 5, leId: 7, endTime: '2026-01-02T10:00:00Z' };
  expect(readNewJob(Database.newEndOverallTimerJob(timer, 'K'))).toMatchObject({
    type: 22,
    data: timer,
    createdAt: 1_300_000, // five minutes later than the current time, so that answers are sent first
    createdBy: 'K',
  });
  const url = 'https://assets.example/a b.jpg|{"x"';
  const download = Database.newMediaDownloadJob(url, 'K');
  expect(download).toMatchObject({ type: 200, data: url, createdAt: 1_000_000 });
  expect(readNewJob(download)?.data).toBe(url);
  expect(readNewJob({ ...download, type: 30 })).toBeUndefined();
});

test('a queued job stores only the record fields that the request to the server needs', () => {
  const file = ['/a.jpg', 'a.jpg', 'image', true, 'K'] as const;
  const files = [{ path: '/a.jpg', uri: 'a.jpg', type: 'image' }];
  const journal = { journalId: 3, extId: 'E', name: 'not sent' };
  const answer = { sessionId: 5, questionId: 1 };
  const assessment = { sessionId: 5, taskId: 2, assessmentId: 4, ARID: 9 };
  for (const [job, data] of [
    [Database.newUploadJob(journal, ...file), { id: 3, extId: 'E', files, isLast: true }],
    [Database.newUploadAnswerAttachmentJob(answer, ...file), { ...answer, files, isLast: true }],
    [
      Database.newUploadAssessmentAttachmentJob(assessment, ...file),
      { sessionId: 5, taskId: 2, assessmentId: 4, files, isLast: true },
    ],
    [Database.newDeleteJournalJob(3, 'E', 'K'), { id: 3, extId: 'E' }],
    [Database.newSwitchRoleJob('A', 'K', 'C'), { extId: 'A', ChildExtId: 'C' }],
  ] as const) {
    expect(job.createdBy).toBe('K');
    expect(JSON.parse(job.data)).toEqual(data);
  }
});
