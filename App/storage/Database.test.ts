import { beforeEach, expect, test } from 'vitest';
import { Database } from './Database';
import { KeyValue } from './KeyValue';

beforeEach(async () => {
  await Database.closeDatabase();
  await Database.openDatabase();
});

const createAnswer = (questionId: number, createdBy = 'K') =>
  Database.newAnswer(
    { sessionId: 5, questionId, answer: `answer ${questionId}`, answeredDate: '2026-01-02' },
    createdBy,
  );

test('updateEntity changes only the given fields of a row, and throws if a new row would be incomplete', () => {
  const job = Database.newMediaDownloadJob('https://assets.example/a b.jpg', 'K');
  Database.insertEntity('BgTask', job);
  Database.updateEntity('BgTask', { id: job.id, retryCount: 1 });
  expect(Database.fetchEntity('BgTask', job.id)).toEqual({ ...job, retryCount: 1 });

  expect(() => Database.insertEntity('BgTask', job)).toThrow();
  expect(() => Database.updateEntity('BgTask', { id: 'gone', retryCount: 1 })).toThrow('createdBy');
  expect(Database.fetchEntities('BgTask')).toHaveLength(1);

  Database.deleteEntity('BgTask', job.id);
  expect(() => Database.deleteEntity('BgTask', job.id)).toThrow();
  expect(Database.fetchEntity('BgTask', job.id)).toBeUndefined();
});

test('when an answer is saved again without marks and educator files, the stored marks and files are kept', () => {
  Database.updateEntity('Answer', { ...createAnswer(1), Points: 2.5, attachmentsEducator: '[1]' });
  Database.updateEntity('Answer', { ...createAnswer(1), answer: 'better', submitted: true });
  expect(Database.fetchEntities('Answer')).toMatchObject([
    { answer: 'better', submitted: true, Points: 2.5, MaxPoints: -1, attachmentsEducator: '[1]' },
  ]);
});

test('updateEntity ignores fields that the table does not have', () => {
  const keys = { ARID: 0, sessionId: 5, taskId: 1, assessmentId: 2 };
  const answer = Database.newAssessmentAnswer({ ...keys, commentResult: 3 }, 'K');
  Database.updateEntity('AssessmentAnswer', answer);
  const { commentResult, ...stored } = answer;
  expect(commentResult).toBe(3);
  expect(Database.fetchEntity('AssessmentAnswer', '[K]5.1')).toEqual(stored);
});

test('fetchEntities can filter by exact values, by case-insensitive text and by alternative conditions', () => {
  const folder = (Id: number, Title: string, ParentId = 0) =>
    Database.newFolder({ Id, Title, ParentId }, Id < 9 ? 'K' : 'other');
  const lesson = { LeId: 7, SessionId: 8, Name: 'Über Brücken', Subject: "it's 100%" };
  for (const row of [folder(1, 'Éclairs'), folder(2, 'Bread', 1), folder(9, 'éclair')])
    Database.insertEntity('Folders', row);
  Database.insertEntity('Folders', Database.newFolderLe({ ...lesson, CategoryId: 1 }, 'K'));

  const findIds = (where: Parameters<typeof Database.fetchEntities<'Folders'>>[1]) =>
    Database.fetchEntities('Folders', where, { sort: 'Title' }).map(({ Id }) => Id);
  expect(findIds({ CreatedBy: 'K' })).toEqual(['K-2', 'K-1', 'K-7-8']);
  expect(findIds({ CreatedBy: 'K', ParentId: { not: 0 } })).toEqual(['K-2', 'K-7-8']);
  expect(findIds({ FolderId: null })).toEqual(['K-7-8']);
  expect(findIds({ CreatedBy: undefined })).toEqual([]);
  expect(findIds({ Title: { sameText: 'ÉCLAIR' } })).toEqual(['other-9']);
  expect(findIds({ Title: { containsText: 'éCLAIR' }, CreatedBy: 'K' })).toEqual(['K-1']);
  expect(findIds({ SubjectName: { containsText: "'S 100%" } })).toEqual(['K-7-8']);
  expect(findIds({ SubjectName: { containsText: '%' } })).toEqual(['K-7-8']);
  expect(
    findIds({
      CreatedBy: 'K',
      any: [{ FileType: 'LE', Title: { containsText: 'BRÜCK' } }, { Title: 'Bread' }],
    }),
  ).toEqual(['K-2', 'K-7-8']);
  expect(findIds({ any: [] })).toEqual([]);
});

test('fetchEntities can sort the rows, limit their number and leave out fields', () => {
  const job = Database.newMediaDownloadJob('x', 'K');
  for (const [id, createdAt] of [
    ['c', 2],
    ['a', 1],
    ['b', 1],
  ] as const)
    Database.insertEntity('BgTask', { ...job, id, createdAt });
  const fetchIds = (options: Parameters<typeof Database.fetchEntities<'BgTask'>>[2]) =>
    Database.fetchEntities('BgTask', {}, options).map(({ id }) => id);
  expect(fetchIds({ sort: 'createdAt' })).toEqual(['a', 'b', 'c']);
  expect(fetchIds({ sort: 'createdAt', descending: true, limit: 1 })).toEqual(['c']);
  const [first] = Database.fetchEntities(
    'BgTask',
    { data: { containsText: 'X' }, type: 200 },
    { omit: ['data', 'type'], limit: 1 },
  );
  expect(first).toEqual({ id: 'c', createdAt: 2, createdBy: 'K', retryCount: 0 });
});

test('if one write in a transaction fails, all writes of the transaction are undone', () => {
  expect(() =>
    Database.inTransaction(() => {
      Database.insertEntity('Answer', createAnswer(1));
      Database.insertEntity('Answer', createAnswer(1));
    }),
  ).toThrow();
  expect(Database.fetchEntities('Answer')).toEqual([]);
  for (const question of [1, 2, 3]) Database.insertEntity('Answer', createAnswer(question));
  Database.deleteListEntity('Answer', Database.fetchEntities('Answer', { questionId: { not: 2 } }));
  expect(Database.fetchEntities('Answer').map(({ questionId }) => questionId)).toEqual([2]);
});

test('a key-value entry can be set, replaced and removed', async () => {
  expect(await KeyValue.getItem('a')).toBeNull();
  await KeyValue.setItem('a', '1');
  await KeyValue.setItem('a', '');
  expect(await KeyValue.getItem('a')).toBe('');
  await KeyValue.removeItem('a');
  expect(await KeyValue.getItem('a')).toBeNull();
});
