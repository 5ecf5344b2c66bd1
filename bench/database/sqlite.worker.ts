// Runs SQLite without the app's code, for comparison. As in the app, each row is flushed to the disk.

import { compileSqlite, loadSqlite } from '../../App/storage/loadSqlite';
import { createTables } from '../../App/storage/schema';
import type { SqlValue } from '../../App/storage/types';
import { answerTable, UPSERT_SQL } from './answers';

Object.assign(globalThis, { __ExpoImportMetaRegistry: { url: self.location.href } });

async function prepareUpsert() {
  const sqlite = await loadSqlite(await compileSqlite());
  const pool = await sqlite.installOpfsSAHPoolVfs({ name: 'bare', clearOnInit: true });
  const db = new pool.OpfsSAHPoolDb('/bare');
  db.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL');
  createTables({ run: (sql) => db.exec(sql).changes() }, answerTable);
  return db.prepare(UPSERT_SQL);
}

let upsert: ReturnType<typeof prepareUpsert> | undefined;

self.onmessage = async ({ data }: MessageEvent<SqlValue[][]>) => {
  upsert ??= prepareUpsert();
  const statement = await upsert;
  const start = performance.now();
  for (const row of data) statement.bind(row).stepReset();
  self.postMessage(performance.now() - start);
};
