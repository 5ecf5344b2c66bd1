// A page with the app's database, but without the rest of the app. Benchmarks and `e2e/database.spec.ts` use it.
import 'expo';
import { Database } from '../../App/storage/Database';
import { fromJson } from '../../App/storage/json';
import { compileSqlite, loadSqlite } from '../../App/storage/loadSqlite';
import { createTables } from '../../App/storage/schema';
import type { SqlValue } from '../../App/storage/types';
import { median } from '../median';
import { answerTable, createAnswer, UPSERT_SQL, valuesOf } from './answers';

function measureMs(action: () => unknown) {
  const start = performance.now();
  action();
  return performance.now() - start;
}

const BATCH_COUNT = 40;
const BATCH_SIZE = 50;

/**
 * Returns how many times longer single upserts take with the app's database than with SQLite alone. Each upsert waits for
 * the disk. Small batches are measured alternately with both, because the speed of the computer changes.
 */
async function measureUpserts() {
  const worker = new Worker(new URL('./sqlite.worker', window.location.href));
  const runSqliteOnly = (rows: SqlValue[][]) =>
    new Promise<number>((resolve) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.postMessage(rows);
    });
  await runSqliteOnly([]);
  const ratios: number[] = [];
  for (let batch = 0; batch < BATCH_COUNT; batch += 1) {
    const answers = Array.from({ length: BATCH_SIZE }, (_, index) =>
      createAnswer(batch * BATCH_SIZE + index),
    );
    const sqliteTime = await runSqliteOnly(answers.map(valuesOf));
    const start = performance.now();
    for (const answer of answers) {
      Database.updateEntity('Answer', answer);
      await Database.waitUntilFlushed();
    }
    ratios.push((performance.now() - start) / sqliteTime);
  }
  worker.terminate();
  return median(ratios);
}

const ROW_COUNT = 10_000;
const ROUNDS = 9;

/** Returns how many times longer `fetchEntities` takes than reading the same rows with SQLite alone. */
async function measureSortedQuery() {
  const sqlite = await loadSqlite(await compileSqlite());
  const db = new sqlite.oo1.DB(':memory:');
  createTables({ run: (sql) => db.exec(sql).changes() }, answerTable);
  const upsert = db.prepare(UPSERT_SQL);
  const answers = Array.from({ length: ROW_COUNT }, (_, id) => createAnswer(id));
  for (const answer of answers) upsert.bind(valuesOf(answer)).stepReset();
  Database.deleteAllEntity('Answer');
  Database.inTransaction(() => {
    for (const answer of answers) Database.insertEntity('Answer', answer);
  });
  const ratios = Array.from({ length: ROUNDS }, () => {
    const sqliteTime = measureMs(() =>
      db.selectObjects("SELECT * FROM Answer WHERE createdBy = 'role' ORDER BY createdAt"),
    );
    const where = { createdBy: 'role' };
    return (
      measureMs(() => Database.fetchEntities('Answer', where, { sort: 'createdAt' })) / sqliteTime
    );
  });
  db.close();
  return median(ratios);
}

/** Returns the time for reading a lesson of 5 MB from the database and parsing its JSON, in ms. */
async function measureLessonLoading() {
  const Content = '<p>Warm water rises, “cold” water sinks.</p>\n'.repeat(50);
  const Steps = Array.from({ length: 2200 }, (_, Id) => ({ Id, Content }));
  const phase = { Id: 1, Steps };
  const le = { Id: 7, Sitemaps: [{ Id: 1, Points: [{ Id: 1, Phases: [phase] }] }] };
  Database.updateEntity('OfflineLE', Database.newOfflineLE(le));
  await Database.waitUntilFlushed();
  return median(
    Array.from({ length: ROUNDS }, () =>
      measureMs(() => fromJson(Database.fetchEntity('OfflineLE', 7)?.data)),
    ),
  );
}

const benchPage = {
  Database,
  createAnswer,
  measureUpserts,
  measureSortedQuery,
  measureLessonLoading,
};
declare global {
  interface Window {
    page: typeof benchPage;
  }
}
window.page = benchPage;
