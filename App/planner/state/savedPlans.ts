// A copy of the server's plans is saved on this device. It is shown offline and until the server replies.

import { EntitySchemas, normalize } from '../../storage/EntitySchemas';
import { toJson } from '../../storage/json';
import { KeyValue } from '../../storage/KeyValue';
import type { Plan } from '../../storage/records';
import { INITIAL_STATE, reducer } from '../PlannerSlice';
import { queuedJobsOfPlan } from './planChanges';
import { clampToPlan, isSameRecord } from './planRecords';
import { itemsOf, type PlanTables, plansIn } from './planTables';

const storageKeyOf = (roleKey: string) => `plans.${roleKey}`;

export function toTables(serverPlans: Plan[]): PlanTables {
  const plans = serverPlans.map((plan) => ({
    ...plan,
    PlanItems: plan.PlanItems?.map((item) => clampToPlan(plan, item)),
  }));
  const { result, entities } = normalize(plans, EntitySchemas.plan);
  return { plans: result, entities };
}

export const readSavedPlans = async (roleKey: string) =>
  (await KeyValue.read<Plan[]>(storageKeyOf(roleKey))) ?? [];

export const savePlans = (roleKey: string, plans: Plan[]) =>
  KeyValue.setItem(storageKeyOf(roleKey), toJson(plans));

/**
 * Adds plans that were deleted on another device but have unsent changes on this device. The server will refuse these
 * changes, and without the plan, the user couldn't see the changes any more.
 */
export async function addUnsentPlans(serverPlans: Plan[], roleKey: string): Promise<Plan[]> {
  const missingPlans = (await readSavedPlans(roleKey)).filter(
    (plan) => !serverPlans.some((each) => isSameRecord(each, plan)),
  );
  return [
    ...serverPlans,
    ...missingPlans.filter((plan) => queuedJobsOfPlan(plan, roleKey).length > 0),
  ];
}

/**
 * Applies accepted changes to the saved copy of the role's plans. The jobs are then deleted, so without this, the
 * changes would be missing when the role is opened offline.
 */
export async function updateSavedPlans(roleKey: string, changes: Parameters<typeof reducer>[1][]) {
  const state = changes.reduce(reducer, {
    ...INITIAL_STATE,
    ...toTables(await readSavedPlans(roleKey)),
  });
  const plans = plansIn(state).map((plan) => ({ ...plan, PlanItems: itemsOf(state, plan) }));
  await savePlans(roleKey, plans);
}
