import { isDamage, isEmpty, KEY_VALUE, WAS_DAMAGED } from './connection';
import { openEngine, setAside } from './engine';
import { createTypes, quoted } from './schema';
import { asideOf, type Engine, type Row } from './types';
import { CURRENT_VERSION, currentSchema, setVersion } from './versions';

const ROWID = 'rescued row';

/** Rows are read one by one from both ends: what cannot be had lies between the first damaged place and the last. */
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

/** Rows of which a field is missing, or that are there already, are passed over. */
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
      // Half of what it should be.
    }
  }
}

/**
 * Puts a damaged file aside and begins a new one with all that can still be read. Answers the tables of which something is
 * lost; the services tell most of the rest again. The new one is filled in a single commit: a start that finds it empty goes
 * on from the file aside.
 */
export async function rescue(
  file: string,
  open: () => Promise<Engine>,
  isAside: boolean,
): Promise<{ engine: Engine; lost: string[] }> {
  const tables = [...Object.keys(currentSchema), 'KeyValue'];
  const old = await openEngine(isAside ? asideOf(file) : file, () => {}).catch((error) => {
    // Another tab may have it, or there is no room: then nothing is lost yet.
    if (!isDamage(error)) throw error;
  });
  const left = tables.map((table) => ({
    table,
    ...(old ? readTable(old, table) : { rows: [], isWhole: false }),
  }));
  await old?.close().catch(() => {});
  if (!isAside) await setAside(file);

  const engine = await open();
  // Another tab was quicker, and has gone on from the file aside.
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
