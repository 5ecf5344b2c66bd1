import {
  closeSync,
  existsSync,
  mkdtempSync,
  openSync,
  renameSync,
  rmSync,
  statSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, expect, test, vi } from 'vitest';
import { Database } from './Database';
import { KeyValue } from './KeyValue';

const JOB_COUNT = 2000;
const folder = mkdtempSync(join(tmpdir(), 'tiro-'));
afterEach(async () => {
  await Database.closeDatabase();
  rmSync(folder, { recursive: true, force: true });
});

/** Overwrites a part of the file with garbage, as a failing memory card would. */
function overwrite(file: string, position: number, length: number) {
  const fileDescriptor = openSync(file, 'r+');
  writeSync(fileDescriptor, Buffer.alloc(length, 0xa5), 0, length, position);
  closeSync(fileDescriptor);
}

test('a damaged database is replaced by a new database with all rows that can still be read', async () => {
  const file = join(folder, 'tiro.db');
  await Database.closeDatabase(); // another test file may have left it open
  await Database.openDatabase({ file });
  await KeyValue.setItem('draft', 'Dear diary');
  Database.inTransaction(() => {
    for (let index = 0; index < JOB_COUNT; index += 1)
      Database.insertEntity('BgTask', Database.newMediaDownloadJob(`${index}`, 'K'));
  });
  await Database.closeDatabase();
  // Damage several pages: a single one may belong to an index, which this test doesn't read.
  overwrite(file, Math.round(statSync(file).size / 2), 5 * 4096);

  // Opening the file doesn't detect the damage. Reading the rows does.
  const onDamaged = vi.fn();
  expect(await Database.openDatabase({ file, onDamaged })).toEqual([]);
  expect(() => Database.fetchEntities('BgTask')).toThrow();
  expect(onDamaged).toHaveBeenCalled();
  await Database.closeDatabase();

  // A file that is only locked by another process must not be replaced.
  const otherConnection = new DatabaseSync(file);
  otherConnection.exec('PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE');
  await expect(Database.openDatabase({ file, isDamaged: true })).rejects.toThrow('locked');
  otherConnection.close();

  expect(await Database.openDatabase({ file, isDamaged: true })).toEqual(['BgTask']);
  const jobs = Database.fetchEntities('BgTask').map(({ data }) => Number(data));
  expect(jobs.length).toBeGreaterThan(JOB_COUNT * 0.8);
  expect([jobs.includes(0), jobs.includes(JOB_COUNT - 1)]).toEqual([true, true]);
  expect(await KeyValue.getItem('draft')).toBe('Dear diary');
  expect(existsSync(`${file}.damaged`)).toBe(true);

  // Simulates a repair during which the app was killed: the damaged file is renamed, and there is no new one yet.
  await Database.closeDatabase();
  renameSync(file, `${file}.damaged`);
  const onRepair = vi.fn();
  expect(await Database.openDatabase({ file, onRepair })).toEqual([]);
  expect(onRepair).toHaveBeenCalled();
  expect(await KeyValue.getItem('draft')).toBe('Dear diary');
  expect(Database.fetchEntities('BgTask')).toHaveLength(jobs.length);

  // If nothing can be read at all, the app starts with an empty database.
  await Database.closeDatabase();
  overwrite(file, 0, 4096);
  expect(await Database.openDatabase({ file })).toContain('BgTask');
  Database.insertEntity('BgTask', Database.newMediaDownloadJob('1', 'K'));
  expect(Database.fetchEntities('BgTask')).toHaveLength(1);
});
