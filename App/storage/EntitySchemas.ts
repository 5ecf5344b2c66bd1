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

/** In which table a record goes, under which of its fields, and which field holds records of their own. */
type Level = { table: string; id: string; holds?: [field: string, Level] };
/** `Sent` and `Tables` say what goes in and what comes out. */
type Schema<Sent, Tables> = Level & { types?: (sent: Sent) => Tables };

const step: Level = { table: 'step', id: 'Id' };
const phase: Level = { table: 'phase', id: 'Id', holds: ['Steps', step] };
const point: Level = { table: 'point', id: 'Id', holds: ['Phases', phase] };
const sitemap: Level = { table: 'sitemap', id: 'Id', holds: ['Points', point] };
const experience: Schema<Le, LeTables> = {
  table: 'experience',
  id: 'Id',
  holds: ['Sitemaps', sitemap],
};
const planItem: Level = { table: 'planItem', id: 'Id' };
const plan: Schema<Plan, PlanTables> = { table: 'plan', id: 'Id', holds: ['PlanItems', planItem] };
/** The timetable's slice keeps its entries as `plan`, too. */
const timetable: Schema<TimeTableItem, { plan: Table<TimeTableItem> }> = {
  table: 'plan',
  id: 'Id',
};
/** An assessment keeps its tasks inside. */
const assessment: Schema<Assessment, { assessment: Table<Assessment> }> = {
  table: 'assessment',
  id: 'AssessmentId',
};

export const EntitySchemas = { experience, plan, timetable, assessment };

type Fields = Record<string, unknown>;

/**
 * Takes the services' nested records apart, as the slices keep them: one table for each kind, from id to record, in
 * which a record names by id what it held. `result` has the ids of the records that were given.
 */
export function normalize<Sent, Tables>(
  records: Sent[],
  schema: Schema<Sent, Tables>,
): { result: number[]; entities: Partial<Tables> } {
  const entities: Record<string, Table<Fields>> = {};

  function file(record: Fields, { table, id, holds }: Level): unknown {
    const entity = { ...record };
    if (holds) {
      const [field, level] = holds;
      const held = record[field];
      if (Array.isArray(held)) entity[field] = held.map((inner) => file(inner, level));
    }
    const key = String(record[id]);
    const rows = (entities[table] ??= {});
    // What is reached twice, as a point on two maps, is one record: the first copy's values hold.
    rows[key] = { ...entity, ...rows[key] };
    return record[id];
  }

  return {
    result: records.map((record) => file(record as Fields, schema)) as number[],
    entities: entities as Partial<Tables>,
  };
}
