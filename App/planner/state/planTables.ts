import type { PlanEntity, PlanItem } from '../../storage/records';
import {
  followPlan,
  hasSameDays,
  heldBy,
  isSame,
  keyOf,
  type PlanKey,
  withoutDay,
} from './planRecords';

/** Plans and items under their keys. What is changed here and not there answers the tables that it was given. */
export type PlanTables = {
  /** In the order of the list. */
  plans: PlanKey[];
  entities: { plan?: Record<string, PlanEntity>; planItem?: Record<string, PlanItem> };
};

export const plansIn = <Tables extends PlanTables>({ plans, entities }: Tables): PlanEntity[] =>
  plans.flatMap((key) => entities.plan?.[key] ?? []);

/** A page that was opened with the device's key still finds its plan when the server's `Id` has taken its place. */
export const findPlan = <Tables extends PlanTables>(
  { entities: { plan = {} } }: Tables,
  key: PlanKey,
): PlanEntity | undefined =>
  plan[key] ?? (key ? Object.values(plan).find(({ ExtId }) => ExtId === key) : undefined);

export const itemsOf = (
  { entities: { planItem = {} } }: PlanTables,
  { PlanItems = [] }: PlanEntity,
): PlanItem[] => PlanItems.flatMap((key) => planItem[key] ?? []);

const stored = (tables: PlanTables, plan: PlanEntity) =>
  plansIn(tables).find((each) => isSame(each, plan));

const storedItem = ({ entities: { planItem = {} } }: PlanTables, item: PlanItem) =>
  Object.values(planItem).find((each) => isSame(each, item));

function without<Row>(table: Record<string, Row> = {}, keys: PlanKey[]) {
  const gone = new Set(keys.map(String));
  return Object.fromEntries(Object.entries(table).filter(([key]) => !gone.has(key)));
}

/** Takes the place of `before`, whose key may have been another one. */
function putPlan<Tables extends PlanTables>(
  tables: Tables,
  before: PlanEntity | undefined,
  plan: PlanEntity,
  sentItems: PlanItem[],
): Tables {
  const items = sentItems.map((item) => heldBy(plan, item));
  const key = keyOf(plan);
  const oldKey = before && keyOf(before);
  const otherPlans = without(tables.entities.plan, before ? [keyOf(before)] : []);
  const otherItems = without(tables.entities.planItem, before?.PlanItems ?? []);
  return {
    ...tables,
    plans: before
      ? tables.plans.map((each) => (each === oldKey ? key : each))
      : [...tables.plans, key],
    entities: {
      plan: { ...otherPlans, [key]: { ...plan, PlanItems: items.map(keyOf) } },
      planItem: { ...otherItems, ...Object.fromEntries(items.map((item) => [keyOf(item), item])) },
    },
  };
}

/** Changes a plan that is there. */
function change<Tables extends PlanTables>(
  tables: Tables,
  plan: PlanEntity | undefined,
  make: (plan: PlanEntity, items: PlanItem[]) => { plan?: PlanEntity; items?: PlanItem[] },
): Tables {
  if (!plan) return tables;
  const before = itemsOf(tables, plan);
  const { plan: after = plan, items = before } = make(plan, before);
  return putPlan(tables, plan, after, items);
}

/** In place of a copy that is there. */
export const setPlan = <Tables extends PlanTables>(
  tables: Tables,
  plan: PlanEntity,
  items: PlanItem[],
): Tables => putPlan(tables, stored(tables, plan), plan, items);

/** What is there already may have been changed since: it only takes the ids. Of a copy, a part may have arrived. */
export const addPlan = <Tables extends PlanTables>(
  tables: Tables,
  plan: PlanEntity,
  items: PlanItem[],
): Tables =>
  stored(tables, plan)
    ? items.reduce(addItem, takeIds(tables, plan, []))
    : putPlan(tables, undefined, plan, items);

export const changePlan = <Tables extends PlanTables>(tables: Tables, sent: PlanEntity): Tables =>
  change(tables, stored(tables, sent), (plan, items) => {
    // A cover can be changed, not taken away; none comes along when the new one could not be sent.
    const { Name, StartDate, EndDate, ImagePath = plan.ImagePath } = sent;
    const after = { ...plan, Name, StartDate, EndDate, ImagePath };
    return { plan: after, items: items.map((item) => followPlan(item, plan, after)) };
  });

export function removePlan<Tables extends PlanTables>(tables: Tables, sent: PlanEntity): Tables {
  const plan = stored(tables, sent);
  if (!plan) return tables;
  const key = keyOf(plan);
  return {
    ...tables,
    plans: tables.plans.filter((each) => each !== key),
    entities: {
      plan: without(tables.entities.plan, [key]),
      planItem: without(tables.entities.planItem, plan.PlanItems ?? []),
    },
  };
}

/** `sent` is the plan as it was when the day was to go: whoever is told again finds other dates, and nothing to do. */
export const removeDay = <Tables extends PlanTables>(
  tables: Tables,
  sent: PlanEntity,
  day: string,
): Tables =>
  change(tables, stored(tables, sent), (plan, items) =>
    hasSameDays(plan, sent) ? withoutDay(plan, items, day) : {},
  );

const planOf = (tables: PlanTables, { PlanId, PlanExtId }: PlanItem) =>
  stored(tables, { Id: PlanId, ExtId: PlanExtId });

export const addItem = <Tables extends PlanTables>(tables: Tables, item: PlanItem): Tables =>
  storedItem(tables, item)
    ? takeIds(tables, undefined, [item])
    : change(tables, planOf(tables, item), (_, items) => ({ items: [...items, item] }));

/** The plan that lists the item: what an editor sends may not name it. */
const planWith = (tables: PlanTables, item: PlanItem | undefined) =>
  item && plansIn(tables).find(({ PlanItems }) => PlanItems?.includes(keyOf(item)));

const changeItem = <Tables extends PlanTables>(
  tables: Tables,
  sent: PlanItem,
  make: (item: PlanItem) => PlanItem[],
): Tables =>
  change(tables, planWith(tables, storedItem(tables, sent)), (_, items) => ({
    items: items.flatMap((item) => (isSame(item, sent) ? make(item) : [item])),
  }));

export const replaceItem = <Tables extends PlanTables>(tables: Tables, sent: PlanItem): Tables =>
  changeItem(tables, sent, ({ Id, ExtId }) => [
    { ...sent, Id: sent.Id || Id, ExtId: sent.ExtId || ExtId },
  ]);

export const removeItem = <Tables extends PlanTables>(tables: Tables, sent: PlanItem): Tables =>
  changeItem(tables, sent, () => []);

/**
 * Gives what was made on this device the ids that the server has for it, and the plan its cover's new place. All else
 * may have been changed here since, and what was deleted here stays away.
 */
export function takeIds<Tables extends PlanTables>(
  tables: Tables,
  sent: PlanEntity | undefined,
  sentItems: PlanItem[],
): Tables {
  const withPlan = sent
    ? change(tables, stored(tables, sent), (plan) => ({
        plan: { ...plan, Id: sent.Id || plan.Id, ImagePath: sent.ImagePath ?? plan.ImagePath },
      }))
    : tables;
  return sentItems.reduce(
    (now, { Id, ExtId, PlanId }) =>
      changeItem(now, { ExtId }, (item) => [
        { ...item, Id: Id || item.Id, PlanId: PlanId || item.PlanId },
      ]),
    withPlan,
  );
}
