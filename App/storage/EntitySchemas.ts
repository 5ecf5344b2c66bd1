import type {
  Assessment,
  Le,
  LeEntity,
  PhaseEntity,
  Plan,
  PlanEntity,
  PlanItem,
  PointEntity,
  SitemapEntity,
  Step,
  TimeTableItem,
} from './records';

type Table<Entity> = Record<string, Entity>;
/** The open lesson in the Redux store, with one table per level. Each record lists its children by id. */
export type LeTables = {
  experience: Table<LeEntity>;
  sitemap: Table<SitemapEntity>;
  point: Table<PointEntity>;
  phase: Table<PhaseEntity>;
  step: Table<Step>;
};
type PlanTables = { plan: Table<PlanEntity>; planItem: Table<PlanItem> };

type Fields = Record<string, unknown>;

/**
 * Where `normalize` puts a record: its table, its key (by default the `Id`), and the field that contains its children.
 */
type Level = {
  table: string;
  key?: (record: Fields) => unknown;
  children?: [field: string, Level];
};
/** `types` is never set. It only tells the compiler what `normalize` takes and returns. */
type Schema<Sent, Tables, Key = number> = Level & { types?: (sent: Sent, key: Key) => Tables };

const step: Level = { table: 'step' };
const phase: Level = { table: 'phase', children: ['Steps', step] };
const point: Level = { table: 'point', children: ['Phases', phase] };
const sitemap: Level = { table: 'sitemap', children: ['Points', point] };
const experience: Schema<Le, LeTables> = { table: 'experience', children: ['Sitemaps', sitemap] };
const planItem: Level = { table: 'planItem' };
const plan: Schema<Plan, PlanTables> = { table: 'plan', children: ['PlanItems', planItem] };
/** The timetable's slice expects its entries in a table called `plan`, too. */
const timetable: Schema<TimeTableItem, { plan: Table<TimeTableItem> }> = { table: 'plan' };
/**
 * The session is part of the key, because several sessions may have the same assessment. The tasks stay in the record.
 */
const assessment: Schema<Assessment, { assessment: Table<Assessment> }, string> = {
  table: 'assessment',
  key: ({ AssessmentId, SessionId }) => `${String(AssessmentId)}.${String(SessionId)}`,
};

export const EntitySchemas = { experience, plan, timetable, assessment };

const idOf = ({ Id }: Fields) => Id;

/**
 * Splits nested records from the server into one table per type, in which each record lists its children by id.
 * `result` has the ids of the given records.
 */
export function normalize<Sent, Tables, Key>(
  records: Sent[],
  schema: Schema<Sent, Tables, Key>,
): { result: Key[]; entities: Partial<Tables> } {
  const entities: Record<string, Table<Fields>> = {};

  function addRecord(record: Fields, { table, key: keyOf = idOf, children }: Level): unknown {
    const entity = { ...record };
    if (children) {
      const [field, level] = children;
      const nested = record[field];
      if (nested !== undefined)
        entity[field] = Array.isArray(nested) ? nested.map((inner) => addRecord(inner, level)) : [];
    }
    const key = keyOf(record);
    const rows = (entities[table] ??= {});
    // A record can occur twice, such as a point on two maps. Where the copies differ, the first one wins.
    rows[String(key)] = { ...entity, ...rows[String(key)] };
    return key;
  }

  return {
    result: records.map((record) => addRecord(record as Fields, schema)) as Key[],
    entities: entities as Partial<Tables>,
  };
}
