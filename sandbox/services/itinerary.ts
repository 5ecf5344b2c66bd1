import type { Plan, PlanItem } from '../../App/storage/records.ts';
import {
  type Call,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleCall,
  roleRoute,
} from '../calls.ts';
import * as is from '../guards.ts';
import { classesIn, type PlanRecord } from '../sample/plans.ts';
import { findUser } from './auth.ts';
import { hubsOf } from './lessons.ts';

const ownPlans = ({ state, role }: RoleCall) =>
  state.plans.filter((plan) => plan.role === role.ExtId);
/** The plans of the current role, and those of its hubs, which belong to other users. */
const accessiblePlans = (call: RoleCall) => {
  const plans = hubsOf(call).map(({ hub }) => hub.PlanId);
  const ofHubs = call.state.plans.filter(({ Id }) => Id && plans.includes(Id));
  return [...ownPlans(call), ...ofHubs];
};
const planReply = ({ role: _role, ...plan }: PlanRecord): Plan => plan;

/**
 * Finds a record by `Id`, or by `ExtId` if `Id` is 0: the app doesn't know the server's id of what it created offline.
 */
function findRecord<T extends { Id?: number; ExtId?: string | null }>(
  all: T[],
  Id: number,
  ExtId: string | null,
) {
  const found = all.find((each) => (Id ? each.Id === Id : !!ExtId && each.ExtId === ExtId));
  if (!found) throw new HttpError(404, { Message: 'The plan or its item does not exist.' });
  return found;
}
const findPlan = (call: RoleCall, name = 'id', key = 'planExtId') =>
  findRecord(accessiblePlans(call), numberParam(call, name), call.query.get(key));

function nextId({ state }: Call) {
  state.lastId += 1;
  return state.lastId;
}

const DAY = 86_400_000;
const dayNumber = (date = '') => Math.floor(Date.parse(date.slice(0, 10)) / DAY);
const moveDate = (date = '', days: number) =>
  new Date(Date.parse(date) + days * DAY).toISOString().replace('.000Z', '+00:00');
const moveItem = (item: PlanItem, days: number): PlanItem => ({
  ...item,
  StartDate: moveDate(item.StartDate, days),
  EndDate: item.EndDate && moveDate(item.EndDate, days),
});

function recordBody({ body }: Call) {
  if (!is.record(body)) throw new InvalidRequest('the body must be a record');
  return body;
}

function createPlan(call: RoleCall) {
  const input: Plan = recordBody(call);
  // If the reply was lost, the app sends the plan again. Don't create it twice.
  const existing = ownPlans(call).find(({ ExtId }) => ExtId && ExtId === input.ExtId);
  if (existing) return existing.Id;
  const Id = nextId(call);
  const { Id: UserId } = call.user.Profile;
  call.state.plans.push({ ...input, Id, UserId, role: call.role.ExtId, PlanItems: [] });
  return Id;
}

export const itinerary = [
  roleRoute('GET /plans', (call) =>
    ownPlans(call).map(({ PlanItems: _items, ...plan }) => planReply({ ...plan, PlanItems: [] })),
  ),
  roleRoute('GET /fullplans', (call) => ownPlans(call).map(planReply)),
  roleRoute('GET /fullplan/:id', (call) => planReply(findPlan(call))),
  roleRoute('GET /timetable/:month', (call) => {
    const month = call.params.month ?? '';
    if (!/^\d{4}-\d\d-\d\d$/.test(month))
      throw new InvalidRequest('{month} must be a day, "YYYY-MM-DD"');
    const items = ownPlans(call)
      .flatMap((plan) => plan.PlanItems)
      .filter(({ StartDate }) => StartDate?.startsWith(month.slice(0, 7)));
    return [...(hubsOf(call).length > 0 ? classesIn(month) : []), ...items];
  }),

  roleRoute('POST /plans', createPlan),
  roleRoute('PUT /plans', (call) => {
    const input: Plan = recordBody(call);
    const plan = findRecord(accessiblePlans(call), input.Id ?? 0, input.ExtId ?? null);
    const { Name, StartDate, EndDate, ImagePath = plan.ImagePath } = input;
    const daysMoved = dayNumber(StartDate) - dayNumber(plan.StartDate);
    plan.PlanItems = plan.PlanItems.map((item) => {
      const moved = moveItem(item, daysMoved);
      const daysAfterEnd = dayNumber(moved.StartDate) - dayNumber(EndDate);
      return daysAfterEnd > 0 ? { ...moveItem(moved, -daysAfterEnd), Time: null } : moved;
    });
    return planReply(Object.assign(plan, { Name, StartDate, EndDate, ImagePath }));
  }),
  roleRoute('DELETE /plans/:id', (call) => {
    const deleted = findPlan(call, 'id', 'extId');
    call.state.plans = call.state.plans.filter((plan) => plan !== deleted);
    return true;
  }),
  roleRoute('DELETE /plans/:id/date/:date', (call) => {
    const plan = findPlan(call);
    const [month, day, year] = (call.params.date ?? '').split('-');
    const deleted = dayNumber(`${year}-${month}-${day}`);
    const [first, last] = [dayNumber(plan.StartDate), dayNumber(plan.EndDate)];
    if (deleted < first || deleted > last)
      throw new HttpError(400, { Message: 'The plan has no such day.' });
    plan.PlanItems = plan.PlanItems.filter((item) => dayNumber(item.StartDate) !== deleted).map(
      (item) => moveItem(item, deleted > first && dayNumber(item.StartDate) > deleted ? -1 : 0),
    );
    if (deleted > first) plan.EndDate = moveDate(plan.EndDate, -1);
    else if (last > first) plan.StartDate = moveDate(plan.StartDate, 1);
    return true;
  }),
  roleRoute('POST /plan/coverimg', async (call) => {
    const input = is.record(call.body) ? call.body : {};
    const [file] = call.files;
    if (!file) throw new InvalidRequest('a file is needed');
    const plan = findRecord(ownPlans(call), Number(input.planId), String(input.extId));
    plan.ImagePath = await call.saveFile('plan', file);
    return plan.ImagePath;
  }),

  roleRoute('POST /plans/:id/items', (call) => {
    const plan = findPlan(call);
    const input: PlanItem = recordBody(call);
    const existing = plan.PlanItems.find(({ ExtId }) => ExtId && ExtId === input.ExtId);
    if (existing?.Id) return existing.Id;
    const Id = nextId(call);
    plan.PlanItems.push({ ...input, Id, PlanId: plan.Id });
    return Id;
  }),
  roleRoute('PUT /plans/:id/items', (call) => {
    const input: PlanItem = recordBody(call);
    const item = findRecord(findPlan(call).PlanItems, input.Id ?? 0, input.ExtId ?? null);
    return Object.assign(item, { ...input, Id: item.Id, PlanId: item.PlanId });
  }),
  roleRoute('DELETE /plans/:id/items/:item', (call) => {
    const plan = findPlan(call);
    const deleted = findRecord(
      plan.PlanItems,
      numberParam(call, 'item'),
      call.query.get('planItemExtId'),
    );
    plan.PlanItems = plan.PlanItems.filter((item) => item !== deleted);
    return true;
  }),

  roleRoute('GET /plan/share/:id', (call) =>
    call.state.planShares.filter(({ PlanId }) => PlanId === numberParam(call, 'id')),
  ),
  roleRoute('POST /plans/share/:id', (call) => {
    const plan = findPlan(call);
    return (is.list(call.body) ? call.body : []).filter(is.record).map((invited) => {
      const Email = is.text(invited.Email) ? invited.Email : '';
      const Id = nextId(call);
      call.state.planShares.push({ ...invited, Id, PlanId: plan.Id, Email });
      const guest = findUser(call.state, Email)?.Accounts[0]?.Groups[0];
      if (guest) {
        const copy = { ...plan, Id: nextId(call), ExtId: null, role: guest.ExtId };
        call.state.plans.push({ ...copy, SharedParentId: plan.Id });
      }
      call.sendEmail(
        Email,
        `${call.user.Profile.FirstName} shares the plan "${plan.Name}" with you.`,
      );
      return { ...invited, Id };
    });
  }),
  roleRoute('DELETE /plans/share/:id/:child', (call) => {
    const deleted = numberParam(call, 'child');
    call.state.planShares = call.state.planShares.filter(({ Id }) => Id !== deleted);
    return true;
  }),
];
