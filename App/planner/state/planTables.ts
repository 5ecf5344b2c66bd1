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

/** Plans and items by key. The functions below return the same tables if the plan or item isn't in them. */
export type PlanTables = {
  /** Keys of the plans, in the order of the list. */
  plans: PlanKey[];
  entities: { plan?: Record<string, PlanEntity>; planItem?: Record<string, PlanItem> };
};

export const plansIn = <Tables extends PlanTables>({ plans, entities }: Tables): PlanEntity[] =>
  plans.flatMap((key) => entities.plan?.[key] ?? []);

/** Also finds a plan by its `ExtId`, because a page may have been opened before the plan got the server's `Id`. */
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

/** Adds a plan, or replaces `before`, whose key may be different. */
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

/** Changes a plan or its items. `make` returns only what it has changed. */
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

/** Adds a plan, or replaces the same plan. */
export const setPlan = <Tables extends PlanTables>(
  tables: Tables,
  plan: PlanEntity,
  items: PlanItem[],
): Tables => putPlan(tables, stored(tables, plan), plan, items);

/** Adds a plan. If it exists already, only adds missing ids and items, because the rest may have been changed since. */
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
    // Without a new cover, keep the old one: covers can't be removed, and `ImagePath` is missing if the upload failed.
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

/** `sent` is the plan from before the deletion. If the dates are different now, the day has been deleted already. */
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

/** Finds the plan by its list of items, because an edited item may lack the keys of its plan. */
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
 * Adds the server's ids to a plan and items that were created on this device, and the path of the uploaded cover. All
 * other fields stay, because they may have been changed since. Items that were deleted since are not added again.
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
