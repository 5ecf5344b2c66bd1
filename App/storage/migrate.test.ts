import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Database } from './Database';
import { openEngine } from './engine';
import { createObjectStore, type StoredRecord } from './ObjectStore';
import type { TableName } from './StoredRecords';
import { createTables } from './schema';
import type { Engine } from './types';
import { CURRENT_VERSION, setVersion, versionOf, versions } from './versions';

let folder = '';
beforeEach(async () => {
  await Database.closeDatabase();
  folder = mkdtempSync(join(tmpdir(), 'tiro-'));
});
afterEach(async () => {
  await Database.closeDatabase();
  rmSync(folder, { recursive: true });
});

type Rows = { [type: string]: StoredRecord[] };

async function withDatabaseFile<Result>(work: (engine: Engine) => Result) {
  const engine = await openEngine(join(folder, 'old.db'), () => {});
  const result = work(engine);
  await engine.close();
  return result;
}

/** Creates a database file with the schema of the given version. */
const createDatabaseFile = (version: number, rows: Rows) =>
  withDatabaseFile((engine) => {
    const schema = versions[version] ?? {};
    const store = createObjectStore(engine, schema);
    createTables(engine, schema);
    for (const [type, records] of Object.entries(rows))
      for (const record of records) store.insert(type, record);
    setVersion(engine, version);
  });

const openDatabaseFile = () => Database.openDatabase({ file: join(folder, 'old.db') });

const ownerFields = { createdAt: 1, createdBy: 'K' };
const answer = { id: '[K]5.1', sessionId: 5, questionId: 1, answer: 'A', ...ownerFields };
const task = { id: 'job', data: '{}', type: 30, createdAt: 1 };
const journal = {
  extId: 'E',
  journalId: 3,
  journalDate: 'd',
  answeredDate: 'a',
  attachments: '[]',
  content: 'c',
  journalTags: '',
  name: 'n',
  ...ownerFields,
};
const fileFields = {
  attachments: '["mine"]',
  LitstOfEquations: '[]',
  answeredDate: 'd',
  edited: true,
};
const download = { sessionId: 5, title: 't', isDownloaded: true, isCurrentlyDownloading: false };
const notDownloaded = { isDownloaded: false, downloadSize: 0, isCurrentlyDownloading: false };

const cases: {
  version: number;
  rows: Rows;
  expectedRows: Partial<Record<TableName, StoredRecord[]>>;
}[] = [
  {
    version: 0,
    rows: { Answer: [answer] },
    expectedRows: { Answer: [{ ...answer, submitted: true }] },
  },
  {
    version: 1,
    rows: {
      Answer: [{ ...answer, submitted: false }],
      BgTask: [task],
      OfflineLE: [{ id: 77, data: '{}', createdAt: 1 }],
      Reflection: [
        { id: 'r', sessionId: 5, phaseId: 1, content: 'c', attachments: '[]', ...ownerFields },
      ],
    },
    expectedRows: {
      Answer: [
        {
          ...answer,
          submitted: false,
          attachments: '[]',
          attachmentsEducator: '[]',
          LitstOfEquations: '',
          Points: 0,
          MaxPoints: 0,
          answeredDate: '',
          commentedDate: '',
          edited: false,
        },
      ],
      BgTask: [{ ...task, createdBy: '', retryCount: 0 }],
      OfflineLE: [],
    },
  },
  {
    version: 6,
    rows: {
      OfflineLE: [
        { id: 77, data: '{"Id":77}', ...ownerFields },
        { id: 522, data: '{}', createdAt: 1, createdBy: 'default' },
      ],
      LeDownloadList: [
        { id: 77, ...download, downloadSize: 12, downloadProgress: 12, ...ownerFields },
      ],
      BgTask: [{ ...task, retryCount: 1 }],
    },
    expectedRows: {
      OfflineLE: [
        { id: 77, data: '{"Id":77}', isDownloaded: true, downloadSize: 12, isDefaultLE: false },
        { id: 522, isDownloaded: true, downloadSize: 0, isDefaultLE: true },
      ],
      BgTask: [{ ...task, createdBy: '', retryCount: 1 }],
    },
  },
  {
    version: 7,
    rows: {
      BgTask: [{ ...task, createdBy: 'K' }],
      OfflineLE: [{ id: 'K-77', leId: 77, data: '{}', ...ownerFields }],
    },
    expectedRows: {
      BgTask: [{ ...task, createdBy: 'K' }],
      OfflineLE: [{ id: 77, ...notDownloaded, isDuplicateRecord: false }],
    },
  },
  {
    version: 9,
    rows: {
      OfflineLE: ['K-77', 'L-77', 'L-78', 'M-77'].map((id) => ({
        id,
        leId: Number(id.slice(2)),
        data: id,
        createdAt: 1,
        createdBy: id.slice(0, 1),
      })),
    },
    expectedRows: {
      OfflineLE: [
        { id: 77, data: 'K-77', isDuplicateRecord: false },
        { id: 78, data: 'L-78', isDuplicateRecord: false },
        { id: 99999998, data: 'M-77', isDuplicateRecord: true },
        { id: 99999999, data: 'L-77', isDuplicateRecord: true, ...notDownloaded },
      ],
    },
  },
  {
    version: 11,
    rows: {
      UserGroupLE: [
        {
          id: 'K-77',
          leId: 77,
          data: '{"SessionId":5}',
          isLeDeleted: true,
          username: 'u',
          createdBy: 'K',
        },
      ],
      OfflineJournal: [journal],
    },
    expectedRows: {
      UserGroupLE: [{ id: 'K-77-5', isLeDeleted: true }],
      OfflineJournal: [{ ...journal, LitstOfEquations: '[]' }],
    },
  },
  {
    version: 13,
    rows: {
      Answer: [{ ...answer, ...fileFields, submitted: true }],
      OfflineJournal: [{ ...journal, LitstOfEquations: '["x"]' }],
    },
    expectedRows: {
      Answer: [{ ...answer, ...fileFields, Points: 0, MaxPoints: 0, attachmentsEducator: '[]' }],
      OfflineJournal: [{ ...journal, LitstOfEquations: '["x"]' }],
    },
  },
  {
    version: 15,
    rows: {
      Answer: [
        {
          ...answer,
          ...fileFields,
          submitted: true,
          Points: 3,
          MaxPoints: 4,
          attachmentsEducator: '',
        },
      ],
    },
    expectedRows: {
      Answer: [{ ...answer, ...fileFields, Points: 3, MaxPoints: 4, commentedDate: '' }],
    },
  },
  {
    version: 16,
    rows: {
      Answer: [
        {
          ...answer,
          ...fileFields,
          submitted: true,
          Points: 2.5,
          MaxPoints: 4,
          attachmentsEducator: '',
        },
      ],
    },
    expectedRows: {
      Answer: [{ ...answer, ...fileFields, Points: 2.5, MaxPoints: 4, commentedDate: '' }],
    },
  },
];

test.each(cases)(
  'when a database of version $version is opened, its rows are converted to the current schema',
  async ({ version, rows, expectedRows }) => {
    await createDatabaseFile(version, rows);
    await openDatabaseFile();
    for (const [type, expected] of Object.entries(expectedRows)) {
      const found = Database.fetchEntities(type as TableName);
      expect(found).toHaveLength(expected.length);
      expect(found).toMatchObject(expected);
    }
    // Checks that new rows can be inserted into the upgraded tables: each call throws if it fails.
    Database.updateEntity('Folders', Database.newFolder({ Id: 1 }, 'K'));
    Database.updateEntity('Answer', Database.newAnswer({ ...answer, answeredDate: '' }, 'K'));
  },
);

test('if the upgrade of a database fails, the database stays unchanged', async () => {
  const stored = { ...answer, submitted: true, attachments: '', LitstOfEquations: '' };
  await createDatabaseFile(4, { Answer: [stored] });
  await withDatabaseFile((engine) => engine.run('DROP TABLE "Reflection"'));

  await expect(openDatabaseFile()).rejects.toThrow('It is still there, unchanged');
  expect(() => Database.fetchEntities('Answer')).toThrow();
  await withDatabaseFile((engine) => {
    expect(versionOf(engine)).toBe(4);
    expect(engine.all('SELECT * FROM "Answer"')).toEqual([{ ...stored, submitted: 1 }]);
  });
});

test('a database from a newer version of the app is neither opened nor changed', async () => {
  await createDatabaseFile(CURRENT_VERSION, {});
  await withDatabaseFile((engine) => setVersion(engine, CURRENT_VERSION + 1));
  await expect(openDatabaseFile()).rejects.toThrow('newer');
  expect(await withDatabaseFile(versionOf)).toBe(CURRENT_VERSION + 1);
});
