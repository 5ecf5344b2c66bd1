import type { Plan, PlanItem } from '../../App/storage/records.ts';
import * as is from '../guards.ts';
import {
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleRequest,
  roleRoute,
  type ServiceRequest,
} from '../routes.ts';
import { classesInMonth, type PlanRecord } from '../sample/plans.ts';
import { findUser } from './auth.ts';
import { hubsOf } from './lessons.ts';

const ownPlans = ({ state, role }: RoleRequest) =>
  state.plans.filter((plan) => plan.role === role.ExtId);
/** Returns the plans of the current role, and the plans of its hubs, even if they belong to other users. */
const accessiblePlans = (request: RoleRequest) => {
  const hubPlanIds = hubsOf(request).map(({ hub }) => hub.PlanId);
  const hubPlans = request.state.plans.filter(({ Id }) => Id && hubPlanIds.includes(Id));
  return [...ownPlans(request), ...hubPlans];
};
const planReply = ({ role: _role, ...plan }: PlanRecord): Plan => plan;

/**
 * Finds a record by `Id`, or by `ExtId` if `Id` is 0, because the app doesn't know the server's id of a record that it
 * has created offline.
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
const findPlan = (request: RoleRequest, idParam = 'id', extIdParam = 'planExtId') =>
  findRecord(
    accessiblePlans(request),
    numberParam(request, idParam),
    request.query.get(extIdParam),
  );

function nextId({ state }: ServiceRequest) {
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

function readRecordBody({ body }: ServiceRequest) {
  if (!is.record(body)) throw new InvalidRequest('the body must be a record');
  return body;
}

function createPlan(request: RoleRequest) {
  const input: Plan = readRecordBody(request);
  // Don't create a plan twice: if a reply was lost, the app sends the plan again.
  const existing = ownPlans(request).find(({ ExtId }) => ExtId && ExtId === input.ExtId);
  if (existing) return existing.Id;
  const Id = nextId(request);
  const { Id: UserId } = request.user.Profile;
  request.state.plans.push({ ...input, Id, UserId, role: request.role.ExtId, PlanItems: [] });
  return Id;
}

export const itinerary = [
  roleRoute('GET /plans', (request) =>
    ownPlans(request).map(({ PlanItems: _items, ...plan }) =>
      planReply({ ...plan, PlanItems: [] }),
    ),
  ),
  roleRoute('GET /fullplans', (request) => ownPlans(request).map(planReply)),
  roleRoute('GET /fullplan/:id', (request) => planReply(findPlan(request))),
  roleRoute('GET /timetable/:month', (request) => {
    const month = request.params.month ?? '';
    if (!/^\d{4}-\d\d-\d\d$/.test(month))
      throw new InvalidRequest('{month} must be a day, "YYYY-MM-DD"');
    const items = ownPlans(request)
      .flatMap((plan) => plan.PlanItems)
      .filter(({ StartDate }) => StartDate?.startsWith(month.slice(0, 7)));
    return [...(hubsOf(request).length > 0 ? classesInMonth(month) : []), ...items];
  }),

  roleRoute('POST /plans', createPlan),
  roleRoute('PUT /plans', (request) => {
    const input: Plan = readRecordBody(request);
    const plan = findRecord(accessiblePlans(request), input.Id ?? 0, input.ExtId ?? null);
    const { Name, StartDate, EndDate, ImagePath = plan.ImagePath } = input;
    const daysMoved = dayNumber(StartDate) - dayNumber(plan.StartDate);
    plan.PlanItems = plan.PlanItems.map((item) => {
      const moved = moveItem(item, daysMoved);
      const daysAfterEnd = dayNumber(moved.StartDate) - dayNumber(EndDate);
      return daysAfterEnd > 0 ? { ...moveItem(moved, -daysAfterEnd), Time: null } : moved;
    });
    return planReply(Object.assign(plan, { Name, StartDate, EndDate, ImagePath }));
  }),
  roleRoute('DELETE /plans/:id', (request) => {
    const deleted = findPlan(request, 'id', 'extId');
    request.state.plans = request.state.plans.filter((plan) => plan !== deleted);
    return true;
  }),
  roleRoute('DELETE /plans/:id/date/:date', (request) => {
    const plan = findPlan(request);
    const [month, day, year] = (request.params.date ?? '').split('-');
    const deletedDay = dayNumber(`${year}-${month}-${day}`);
    const [firstDay, lastDay] = [dayNumber(plan.StartDate), dayNumber(plan.EndDate)];
    if (deletedDay < firstDay || deletedDay > lastDay)
      throw new HttpError(400, { Message: 'The plan has no such day.' });
    plan.PlanItems = plan.PlanItems.filter((item) => dayNumber(item.StartDate) !== deletedDay).map(
      (item) =>
        moveItem(item, deletedDay > firstDay && dayNumber(item.StartDate) > deletedDay ? -1 : 0),
    );
    if (deletedDay > firstDay) plan.EndDate = moveDate(plan.EndDate, -1);
    else if (lastDay > firstDay) plan.StartDate = moveDate(plan.StartDate, 1);
    return true;
  }),
  roleRoute('POST /plan/coverimg', async (request) => {
    const input = is.record(request.body) ? request.body : {};
    const [file] = request.files;
    if (!file) throw new InvalidRequest('a file is needed');
    const plan = findRecord(ownPlans(request), Number(input.planId), String(input.extId));
    plan.ImagePath = await request.saveFile('plan', file);
    return plan.ImagePath;
  }),

  roleRoute('POST /plans/:id/items', (request) => {
    const plan = findPlan(request);
    const input: PlanItem = readRecordBody(request);
    const existing = plan.PlanItems.find(({ ExtId }) => ExtId && ExtId === input.ExtId);
    if (existing?.Id) return existing.Id;
    const Id = nextId(request);
    plan.PlanItems.push({ ...input, Id, PlanId: plan.Id });
    return Id;
  }),
  roleRoute('PUT /plans/:id/items', (request) => {
    const input: PlanItem = readRecordBody(request);
    const item = findRecord(findPlan(request).PlanItems, input.Id ?? 0, input.ExtId ?? null);
    return Object.assign(item, { ...input, Id: item.Id, PlanId: item.PlanId });
  }),
  roleRoute('DELETE /plans/:id/items/:item', (request) => {
    const plan = findPlan(request);
    const deleted = findRecord(
      plan.PlanItems,
      numberParam(request, 'item'),
      request.query.get('planItemExtId'),
    );
    plan.PlanItems = plan.PlanItems.filter((item) => item !== deleted);
    return true;
  }),

  roleRoute('GET /plan/share/:id', (request) =>
    request.state.planShares.filter(({ PlanId }) => PlanId === numberParam(request, 'id')),
  ),
  roleRoute('POST /plans/share/:id', (request) => {
    const plan = findPlan(request);
    return (is.list(request.body) ? request.body : []).filter(is.record).map((invited) => {
      const Email = is.text(invited.Email) ? invited.Email : '';
      const Id = nextId(request);
      request.state.planShares.push({ ...invited, Id, PlanId: plan.Id, Email });
      const guestRole = findUser(request.state, Email)?.Accounts[0]?.Groups[0];
      if (guestRole) {
        const copy = { ...plan, Id: nextId(request), ExtId: null, role: guestRole.ExtId };
        request.state.plans.push({ ...copy, SharedParentId: plan.Id });
      }
      request.sendEmail(
        Email,
        `${request.user.Profile.FirstName} shares the plan "${plan.Name}" with you.`,
      );
      return { ...invited, Id };
    });
  }),
  roleRoute('DELETE /plans/share/:id/:child', (request) => {
    const deletedId = numberParam(request, 'child');
    request.state.planShares = request.state.planShares.filter(({ Id }) => Id !== deletedId);
    return true;
  }),
];
