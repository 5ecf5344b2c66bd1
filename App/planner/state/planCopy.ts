// The plans as the server has them, on this device: for the next time without a network.
import { EntitySchemas, normalize } from '../../storage/EntitySchemas';
import { toJson } from '../../storage/json';
import { KeyValue } from '../../storage/KeyValue';
import type { Plan } from '../../storage/records';
import { INITIAL_STATE, reducer } from '../PlannerSlice';
import { queuedOf } from './planChanges';
import { heldBy, isSame } from './planRecords';
import { itemsOf, type PlanTables, plansIn } from './planTables';

const slotOf = (roleKey: string) => `plans.${roleKey}`;

export function toTables(sent: Plan[]): PlanTables {
  const plans = sent.map((plan) => ({
    ...plan,
    PlanItems: plan.PlanItems?.map((item) => heldBy(plan, item)),
  }));
  const { result, entities } = normalize(plans, EntitySchemas.plan);
  return { plans: result, entities };
}

export const readCopy = async (roleKey: string) =>
  (await KeyValue.read<Plan[]>(slotOf(roleKey))) ?? [];

export const keepCopy = (roleKey: string, plans: Plan[]) =>
  KeyValue.setItem(slotOf(roleKey), toJson(plans));

/**
 * With the plans that were deleted elsewhere while somebody went on writing in them here: what the server does not take is
 * in sight only there.
 */
export async function withUnsent(sent: Plan[], roleKey: string): Promise<Plan[]> {
  const gone = (await readCopy(roleKey)).filter((plan) => !sent.some((each) => isSame(each, plan)));
  return [...sent, ...gone.filter((plan) => queuedOf(plan, roleKey).length > 0)];
}

/** The server has taken these changes: they wait no longer in the queue, and would be gone with the next role. */
export async function changeCopy(roleKey: string, changes: Parameters<typeof reducer>[1][]) {
  const state = changes.reduce(reducer, { ...INITIAL_STATE, ...toTables(await readCopy(roleKey)) });
  const plans = plansIn(state).map((plan) => ({ ...plan, PlanItems: itemsOf(state, plan) }));
  await keepCopy(roleKey, plans);
}
