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

const JOBS = 2000;
const folder = mkdtempSync(join(tmpdir(), 'tiro-'));
afterEach(async () => {
  await Database.closeDatabase();
  rmSync(folder, { recursive: true, force: true });
});

/** As a dying memory card leaves it. */
function overwrite(file: string, from: number, length: number) {
  const disk = openSync(file, 'r+');
  writeSync(disk, Buffer.alloc(length, 0xa5), 0, length, from);
  closeSync(disk);
}

test('of a damaged file everything is taken over that can still be read', async () => {
  const file = join(folder, 'tiro.db');
  await Database.closeDatabase(); // that of the tests before
  await Database.openDatabase({ file });
  await KeyValue.setItem('draft', 'Dear diary');
  Database.inTransaction(() => {
    for (let at = 0; at < JOBS; at += 1)
      Database.insertEntity('BgTask', Database.newMediaDownloadJob(`${at}`, 'K'));
  });
  await Database.closeDatabase();
  // Several pages: one alone may belong to an index, which nobody reads here.
  overwrite(file, Math.round(statSync(file).size / 2), 5 * 4096);

  // It shows when the place is read, not before.
  const onDamaged = vi.fn();
  expect(await Database.openDatabase({ file, onDamaged })).toEqual([]);
  expect(() => Database.fetchEntities('BgTask')).toThrow();
  expect(onDamaged).toHaveBeenCalled();
  await Database.closeDatabase();

  // What somebody else holds for a moment is not given up.
  const other = new DatabaseSync(file);
  other.exec('PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE');
  await expect(Database.openDatabase({ file, isDamaged: true })).rejects.toThrow('locked');
  other.close();

  expect(await Database.openDatabase({ file, isDamaged: true })).toEqual(['BgTask']);
  const jobs = Database.fetchEntities('BgTask').map(({ data }) => Number(data));
  expect(jobs.length).toBeGreaterThan(JOBS * 0.8);
  expect([jobs.includes(0), jobs.includes(JOBS - 1)]).toEqual([true, true]);
  expect(await KeyValue.getItem('draft')).toBe('Dear diary');
  expect(existsSync(`${file}.damaged`)).toBe(true);

  // The app goes while it is at it: the file is aside, and nothing stands in its place yet.
  await Database.closeDatabase();
  renameSync(file, `${file}.damaged`);
  const onRepair = vi.fn();
  expect(await Database.openDatabase({ file, onRepair })).toEqual([]);
  expect(onRepair).toHaveBeenCalled();
  expect(await KeyValue.getItem('draft')).toBe('Dear diary');
  expect(Database.fetchEntities('BgTask')).toHaveLength(jobs.length);

  // Nothing at all can be read: the app begins anew, and works.
  await Database.closeDatabase();
  overwrite(file, 0, 4096);
  expect(await Database.openDatabase({ file })).toContain('BgTask');
  Database.insertEntity('BgTask', Database.newMediaDownloadJob('1', 'K'));
  expect(Database.fetchEntities('BgTask')).toHaveLength(1);
});
