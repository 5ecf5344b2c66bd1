import { isDamage, isEmpty, KEY_VALUE, WAS_DAMAGED } from './connection';
import { openEngine, setAside } from './engine';
import { createTypes, quoted } from './schema';
import { asideOf, type Engine, type Row } from './types';
import { CURRENT_VERSION, currentSchema, setVersion } from './versions';

const ROWID = 'rescued row';

/**
 * Reads the rows one by one, from the first row up to a damaged one, then from the last row backwards. Rows between the
 * first and the last damaged one are lost.
 */
function readTable(engine: Engine, table: string): { rows: Row[]; isWhole: boolean } {
  const rows = new Map<unknown, Row>();
  const read = (beyond: string, order: string) => {
    let at = order === 'ASC' ? Number.MIN_SAFE_INTEGER : Number.MAX_SAFE_INTEGER;
    const next = `SELECT rowid AS "${ROWID}", * FROM ${quoted(table)} WHERE rowid ${beyond} ? ORDER BY rowid ${order} LIMIT 1`;
    try {
      while (true) {
        const [found] = engine.all(next, [at]);
        if (!found) return true;
        const { [ROWID]: id, ...row } = found;
        if (rows.has(id)) return true;
        rows.set(id, row);
        at = Number(id);
      }
    } catch {
      return false;
    }
  };
  const isWhole = read('>', 'ASC');
  if (!isWhole) read('<', 'DESC');
  return { rows: [...rows.values()], isWhole };
}

/** Skips rows that lack a required field, or whose key exists already. */
function write(engine: Engine, table: string, rows: Row[]) {
  for (const row of rows) {
    const names = Object.keys(row);
    const places = names.map(() => '?').join(', ');
    try {
      engine.run(
        `INSERT INTO ${quoted(table)} (${names.map(quoted).join(', ')}) VALUES (${places})`,
        Object.values(row),
      );
    } catch {
      // This row was damaged; the others can still be saved.
    }
  }
}

/**
 * Renames the damaged file, and fills a new one with all rows that can still be read. `lost` are the tables in which
 * rows are missing. The new file is filled in a single transaction: if the app is killed before that, the next start
 * finds an empty database, and calls this again with `isAside` to continue with the renamed file.
 */
export async function rescue(
  file: string,
  open: () => Promise<Engine>,
  isAside: boolean,
): Promise<{ engine: Engine; lost: string[] }> {
  const tables = [...Object.keys(currentSchema), 'KeyValue'];
  const old = await openEngine(isAside ? asideOf(file) : file, () => {}).catch((error) => {
    // For example, another tab has locked the file, or the disk is full. Don't replace a file that may be intact.
    if (!isDamage(error)) throw error;
  });
  const left = tables.map((table) => ({
    table,
    ...(old ? readTable(old, table) : { rows: [], isWhole: false }),
  }));
  await old?.close().catch(() => {});
  if (!isAside) await setAside(file);

  const engine = await open();
  // Another tab has repaired the database meanwhile.
  if (!isEmpty(engine)) return { engine, lost: [] };
  engine.transaction(() => {
    engine.run(KEY_VALUE);
    createTypes(engine, currentSchema);
    for (const { table, rows } of left) write(engine, table, rows);
    engine.run('INSERT OR REPLACE INTO KeyValue (key, value) VALUES (?, ?)', [WAS_DAMAGED, 'true']);
    setVersion(engine, CURRENT_VERSION);
  });
  return { engine, lost: left.filter(({ isWhole }) => !isWhole).map(({ table }) => table) };
}
