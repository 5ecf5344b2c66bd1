import type { Plan, PlanItem } from '../../App/storage/records.ts';
import { type Call, id, inRole, Refusal, type RoleCall, WireFault } from '../calls.ts';
import * as is from '../kinds.ts';
import { classesIn, type PlanRecord } from '../sample/plans.ts';
import { findUser } from './auth.ts';
import { hubsOf } from './lessons.ts';

const own = ({ state, role }: RoleCall) => state.plans.filter((plan) => plan.role === role.ExtId);
/** The plans of the current role, and those of its hubs, which belong to other users. */
const reached = (call: RoleCall) => {
  const plans = hubsOf(call).map(({ hub }) => hub.PlanId);
  const ofHubs = call.state.plans.filter(({ Id }) => Id && plans.includes(Id));
  return [...own(call), ...ofHubs];
};
const shown = ({ role: _role, ...plan }: PlanRecord): Plan => plan;

/**
 * Finds a record by `Id`, or by `ExtId` if `Id` is 0: the app doesn't know the server's id of what it created offline.
 */
function find<T extends { Id?: number; ExtId?: string | null }>(
  all: T[],
  Id: number,
  ExtId: string | null,
) {
  const found = all.find((each) => (Id ? each.Id === Id : !!ExtId && each.ExtId === ExtId));
  if (!found) throw new Refusal(404, { Message: 'The plan or its item does not exist.' });
  return found;
}
const planOf = (call: RoleCall, name = 'id', key = 'planExtId') =>
  find(reached(call), id(call, name), call.query.get(key));

function nextId({ state }: Call) {
  state.lastId += 1;
  return state.lastId;
}

const DAY = 86_400_000;
const dayNumber = (date = '') => Math.floor(Date.parse(date.slice(0, 10)) / DAY);
const moveDate = (date = '', days: number) =>
  new Date(Date.parse(date) + days * DAY).toISOString().replace('.000Z', '+00:00');
const move = (item: PlanItem, days: number): PlanItem => ({
  ...item,
  StartDate: moveDate(item.StartDate, days),
  EndDate: item.EndDate && moveDate(item.EndDate, days),
});

function recordIn({ body }: Call) {
  if (!is.record(body)) throw new WireFault('the body must be a record');
  return body;
}

function createPlan(call: RoleCall) {
  const given: Plan = recordIn(call);
  // If the reply was lost, the app sends the plan again. Don't create it twice.
  const known = own(call).find(({ ExtId }) => ExtId && ExtId === given.ExtId);
  if (known) return known.Id;
  const Id = nextId(call);
  const { Id: UserId } = call.user.Profile;
  call.state.plans.push({ ...given, Id, UserId, role: call.role.ExtId, PlanItems: [] });
  return Id;
}

export const itinerary = [
  inRole('GET /plans', (call) =>
    own(call).map(({ PlanItems: _items, ...plan }) => shown({ ...plan, PlanItems: [] })),
  ),
  inRole('GET /fullplans', (call) => own(call).map(shown)),
  inRole('GET /fullplan/:id', (call) => shown(planOf(call))),
  inRole('GET /timetable/:month', (call) => {
    const month = call.params.month ?? '';
    if (!/^\d{4}-\d\d-\d\d$/.test(month))
      throw new WireFault('{month} must be a day, "YYYY-MM-DD"');
    const items = own(call)
      .flatMap((plan) => plan.PlanItems)
      .filter(({ StartDate }) => StartDate?.startsWith(month.slice(0, 7)));
    return [...(hubsOf(call).length > 0 ? classesIn(month) : []), ...items];
  }),

  inRole('POST /plans', createPlan),
  inRole('PUT /plans', (call) => {
    const given: Plan = recordIn(call);
    const plan = find(reached(call), given.Id ?? 0, given.ExtId ?? null);
    const { Name, StartDate, EndDate, ImagePath = plan.ImagePath } = given;
    const later = dayNumber(StartDate) - dayNumber(plan.StartDate);
    plan.PlanItems = plan.PlanItems.map((item) => {
      const moved = move(item, later);
      const beyond = dayNumber(moved.StartDate) - dayNumber(EndDate);
      return beyond > 0 ? { ...move(moved, -beyond), Time: null } : moved;
    });
    return shown(Object.assign(plan, { Name, StartDate, EndDate, ImagePath }));
  }),
  inRole('DELETE /plans/:id', (call) => {
    const gone = planOf(call, 'id', 'extId');
    call.state.plans = call.state.plans.filter((plan) => plan !== gone);
    return true;
  }),
  inRole('DELETE /plans/:id/date/:date', (call) => {
    const plan = planOf(call);
    const [month, day, year] = (call.params.date ?? '').split('-');
    const gone = dayNumber(`${year}-${month}-${day}`);
    const [first, last] = [dayNumber(plan.StartDate), dayNumber(plan.EndDate)];
    if (gone < first || gone > last)
      throw new Refusal(400, { Message: 'The plan has no such day.' });
    plan.PlanItems = plan.PlanItems.filter((item) => dayNumber(item.StartDate) !== gone).map(
      (item) => move(item, gone > first && dayNumber(item.StartDate) > gone ? -1 : 0),
    );
    if (gone > first) plan.EndDate = moveDate(plan.EndDate, -1);
    else if (last > first) plan.StartDate = moveDate(plan.StartDate, 1);
    return true;
  }),
  inRole('POST /plan/coverimg', async (call) => {
    const given = is.record(call.body) ? call.body : {};
    const [file] = call.files;
    if (!file) throw new WireFault('a file is needed');
    const plan = find(own(call), Number(given.planId), String(given.extId));
    plan.ImagePath = await call.keep('plan', file);
    return plan.ImagePath;
  }),

  inRole('POST /plans/:id/items', (call) => {
    const plan = planOf(call);
    const given: PlanItem = recordIn(call);
    const known = plan.PlanItems.find(({ ExtId }) => ExtId && ExtId === given.ExtId);
    if (known?.Id) return known.Id;
    const Id = nextId(call);
    plan.PlanItems.push({ ...given, Id, PlanId: plan.Id });
    return Id;
  }),
  inRole('PUT /plans/:id/items', (call) => {
    const given: PlanItem = recordIn(call);
    const item = find(planOf(call).PlanItems, given.Id ?? 0, given.ExtId ?? null);
    return Object.assign(item, { ...given, Id: item.Id, PlanId: item.PlanId });
  }),
  inRole('DELETE /plans/:id/items/:item', (call) => {
    const plan = planOf(call);
    const gone = find(plan.PlanItems, id(call, 'item'), call.query.get('planItemExtId'));
    plan.PlanItems = plan.PlanItems.filter((item) => item !== gone);
    return true;
  }),

  inRole('GET /plan/share/:id', (call) =>
    call.state.planShares.filter(({ PlanId }) => PlanId === id(call, 'id')),
  ),
  inRole('POST /plans/share/:id', (call) => {
    const plan = planOf(call);
    return (is.list(call.body) ? call.body : []).filter(is.record).map((invited) => {
      const Email = is.text(invited.Email) ? invited.Email : '';
      const Id = nextId(call);
      call.state.planShares.push({ ...invited, Id, PlanId: plan.Id, Email });
      const guest = findUser(call.state, Email)?.Accounts[0]?.Groups[0];
      if (guest) {
        const copy = { ...plan, Id: nextId(call), ExtId: null, role: guest.ExtId };
        call.state.plans.push({ ...copy, SharedParentId: plan.Id });
      }
      call.mail(Email, `${call.user.Profile.FirstName} shares the plan "${plan.Name}" with you.`);
      return { ...invited, Id };
    });
  }),
  inRole('DELETE /plans/share/:id/:child', (call) => {
    const gone = id(call, 'child');
    call.state.planShares = call.state.planShares.filter(({ Id }) => Id !== gone);
    return true;
  }),
];
