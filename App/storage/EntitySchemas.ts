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
/** An opened lesson, one table for each level; what a level holds is named by id. */
export type LeTables = {
  experience: Table<LeEntity>;
  sitemap: Table<SitemapEntity>;
  point: Table<PointEntity>;
  phase: Table<PhaseEntity>;
  step: Table<Step>;
};
type PlanTables = { plan: Table<PlanEntity>; planItem: Table<PlanItem> };

type Fields = Record<string, unknown>;

/** In which table a record goes, under which key, and which field holds records of their own. */
type Level = { table: string; key?: (record: Fields) => unknown; holds?: [field: string, Level] };
/** `Sent`, `Tables` and `Key` say what goes in and what comes out. */
type Schema<Sent, Tables, Key = number> = Level & { types?: (sent: Sent, key: Key) => Tables };

const step: Level = { table: 'step' };
const phase: Level = { table: 'phase', holds: ['Steps', step] };
const point: Level = { table: 'point', holds: ['Phases', phase] };
const sitemap: Level = { table: 'sitemap', holds: ['Points', point] };
const experience: Schema<Le, LeTables> = { table: 'experience', holds: ['Sitemaps', sitemap] };
const planItem: Level = { table: 'planItem' };
const plan: Schema<Plan, PlanTables> = { table: 'plan', holds: ['PlanItems', planItem] };
/** The timetable's slice keeps its entries as `plan`, too. */
const timetable: Schema<TimeTableItem, { plan: Table<TimeTableItem> }> = { table: 'plan' };
/** An assessment keeps its tasks inside. One and the same may be set in several sessions. */
const assessment: Schema<Assessment, { assessment: Table<Assessment> }, string> = {
  table: 'assessment',
  key: ({ AssessmentId, SessionId }) => `${String(AssessmentId)}.${String(SessionId)}`,
};

export const EntitySchemas = { experience, plan, timetable, assessment };

const idOf = ({ Id }: Fields) => Id;

/**
 * Takes the services' nested records apart, as the slices keep them: one table for each kind, from id to record, in
 * which a record names by id what it held. `result` has the ids of the records that were given.
 */
export function normalize<Sent, Tables, Key>(
  records: Sent[],
  schema: Schema<Sent, Tables, Key>,
): { result: Key[]; entities: Partial<Tables> } {
  const entities: Record<string, Table<Fields>> = {};

  function file(record: Fields, { table, key: keyOf = idOf, holds }: Level): unknown {
    const entity = { ...record };
    if (holds) {
      const [field, level] = holds;
      const held = record[field];
      if (held !== undefined)
        entity[field] = Array.isArray(held) ? held.map((inner) => file(inner, level)) : [];
    }
    const key = keyOf(record);
    const rows = (entities[table] ??= {});
    // What is reached twice, as a point on two maps, is one record: the first copy's values hold.
    rows[String(key)] = { ...entity, ...rows[String(key)] };
    return key;
  }

  return {
    result: records.map((record) => file(record as Fields, schema)) as Key[],
    entities: entities as Partial<Tables>,
  };
}
