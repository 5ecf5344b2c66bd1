import type { Hub, HubUser } from '../../App/storage/records.ts';
import { fields, id, inRole, Refusal, type RoleCall, WireFault } from '../calls.ts';
import * as is from '../kinds.ts';
import { lessons } from '../sample/lessons.ts';
import {
  HELPER,
  type HubLesson,
  type HubMember,
  type HubRecord,
  LEARNER,
  OWNER,
} from '../sample/library.ts';
import { codeFor, guid } from '../sample/people.ts';
import { assessment } from '../sample/plans.ts';
import { hubsOf, libraryOf, summary } from './lessons.ts';

const ENDED = 3;
const TOOK_PART = -1;
const MEMBER_TOOK_PART = -2;
const ALREADY_IN_HUB = -2;

const forbidden = () => new Refusal(403, { Message: 'Only educators may change a hub.' });
const missing = (what: string) => new Refusal(404, { Message: `The ${what} does not exist.` });

function entered(call: RoleCall, hubId: number) {
  const found = hubsOf(call).find(({ hub }) => hub.Id === hubId);
  if (!found) throw missing('hub');
  return found;
}

/** Returns a hub that the user may change. Throws a 403 if the user is a learner in it. */
function led(call: RoleCall, hubId: number) {
  const { hub, member } = entered(call, hubId);
  if (member.UserType === LEARNER) throw forbidden();
  return hub;
}

/** Returns the hub for which `has` is true. Throws a 404 if there is none, and a 403 if the user may not change it. */
function ledWith(call: RoleCall, what: string, has: (hub: HubRecord) => boolean) {
  const found = hubsOf(call).find(({ hub }) => has(hub));
  if (!found) throw missing(what);
  return led(call, found.hub.Id);
}

/** The members that the app lists: all but an owner who was removed from the educators. */
const shownMembers = ({ members }: HubRecord) => members.filter(({ teaches = true }) => teaches);

function shownHub({ hub, member }: { hub: HubRecord; member: HubMember }): Hub {
  const { members: _m, lessons: _l, assessments: _a, AccountId: _account, ...rest } = hub;
  return { ...rest, MemberCount: shownMembers(hub).length, UserType: member.UserType };
}

const personOf = ({ state }: RoleCall, UserId: number) =>
  state.users.find(({ Profile }) => Profile.Id === UserId)?.Profile;

function shownMember(call: RoleCall, hub: HubRecord, member: HubMember): HubUser {
  const { FirstName, LastName, Email, ProfileImagePath } = personOf(call, member.UserId) ?? {};
  return {
    Id: member.Id,
    UserId: member.UserId,
    SessionId: hub.Id,
    UserType: member.UserType === LEARNER ? LEARNER : HELPER,
    FacilitatorId: member.FacilitatorId ?? 0,
    FirstName,
    LastName,
    Email,
    ProfileImagePath,
  };
}

const shownLesson = (hub: HubRecord, { Id, LeId, PlanId = 0 }: HubLesson) => ({
  Id,
  LeId,
  LeName: lessons.get(LeId)?.Name,
  SessionId: hub.Id,
  PlanId,
});

const nextId = (all: { Id: number }[]) => Math.max(0, ...all.map(({ Id }) => Id)) + 1;
const nextMember = ({ state }: RoleCall) => nextId(state.hubs.flatMap((hub) => hub.members));

function addLessons(call: RoleCall, hub: HubRecord, ids: number[], PlanId = 0) {
  const fresh = ids.filter((LeId) => !hub.lessons.some((lesson) => lesson.LeId === LeId));
  return fresh.map((LeId) => {
    const Id = nextId(call.state.hubs.flatMap((each) => each.lessons));
    const lesson = { Id, LeId, PlanId, IsAllowedLateSubmission: true };
    hub.lessons.push(lesson);
    return shownLesson(hub, lesson);
  });
}

const domain = (email = '') => email.split('@')[1]?.toLowerCase();
const ownerOf = (hub: HubRecord) => hub.members.find(({ UserType }) => UserType === OWNER);

const numberIn = ({ body }: RoleCall) => {
  if (!is.number(body)) throw new WireFault('the body must be a bare number');
  return body;
};

const form = {
  Name: is.text,
  Description: is.text,
  StartDate: is.date,
  EndDate: is.date,
  Status: is.number,
};

function createHub(call: RoleCall) {
  if (call.role.Name === 'Learner') throw forbidden();
  const { ImagePath: _none, ...given } = fields(call.body, { ...form, ImagePath: is.text });
  const Id = nextId(call.state.hubs);
  const account = call.user.Accounts.find((each) => each.Groups.includes(call.role));
  call.state.hubs.push({
    ...given,
    Id,
    ExtId: guid(`hub ${Id} ${Date.now()}`),
    ImagePath: '',
    AccountId: account?.AccountId ?? 0,
    ShowAnswer: false,
    ShowReward: false,
    PlanId: 0,
    QrCodePath: codeFor(`hub ${Id}`),
    members: [{ Id: nextMember(call), UserId: call.user.Profile.Id, UserType: OWNER }],
    lessons: [],
    assessments: [],
  });
  return Id;
}

function addUser(call: RoleCall) {
  const given = fields(call.body, {
    SessionId: is.number,
    UserId: is.number,
    UserType: is.number,
    FacilitatorId: is.number,
  });
  const { members } = led(call, given.SessionId);
  const known = members.find(({ UserId }) => UserId === given.UserId);
  if (known?.teaches === false && given.UserType === HELPER) {
    delete known.teaches;
    return known.Id;
  }
  if (known) return ALREADY_IN_HUB;
  const { SessionId: _hub, ...member } = given;
  const Id = nextMember(call);
  members.push({ ...member, Id });
  return Id;
}

function dismiss(call: RoleCall, hub: HubRecord, member: HubMember) {
  if (call.state.answers.some(({ SUID }) => SUID === member.Id)) return MEMBER_TOOK_PART;
  if (member.UserType === OWNER) member.teaches = false;
  else hub.members = hub.members.filter((each) => each !== member);
  return 1;
}

function replaceEducator(call: RoleCall) {
  const given = fields(call.body, {
    SessionId: is.number,
    FacilitatorId: is.number,
    UserId: is.number,
  });
  const hub = led(call, given.SessionId);
  const old = hub.members.find(({ UserId }) => UserId === given.FacilitatorId);
  if (!old || !personOf(call, given.UserId)) return 0;
  const Id = nextMember(call);
  if (old.UserType === OWNER) old.teaches = false;
  else hub.members = hub.members.filter((member) => member !== old);
  for (const learner of hub.members) {
    if (learner.FacilitatorId === old.UserId) learner.FacilitatorId = given.UserId;
  }
  hub.members.push({ Id, UserId: given.UserId, UserType: HELPER });
  return Id;
}

export const hubRoutes = [
  inRole('GET /sessions', (call) => hubsOf(call).map(shownHub)),
  inRole('POST /sessions', createHub),
  inRole('PUT /session', (call) => {
    const given = fields(call.body, {
      ...form,
      Id: is.number,
      ExtId: is.optional(is.text),
      PlanId: is.optional(is.number),
      ShowAnswer: is.optional(is.flag),
      ImagePath: is.optional(is.text),
    });
    const { Name, Description, StartDate, EndDate, Status } = given;
    const hub = led(call, given.Id);
    const { ShowAnswer = hub.ShowAnswer } = given;
    Object.assign(hub, { Name, Description, StartDate, EndDate, Status, ShowAnswer });
    return '';
  }),
  inRole('DELETE /sessions/:id', (call) => {
    const hub = led(call, id(call, 'id'));
    if (call.state.answers.some(({ SessionId }) => SessionId === hub.Id)) return TOOK_PART;
    call.state.hubs = call.state.hubs.filter((each) => each !== hub);
    return 1;
  }),
  inRole('POST /sessions/coverimg', async (call) => {
    const { sessionId } = is.record(call.body) ? call.body : {};
    const [photo] = call.files;
    if (!photo) throw new WireFault('the field "photo" must hold a file');
    const hub = led(call, Number(sessionId));
    hub.ImagePath = await call.keep('hub', photo);
    return hub.ImagePath;
  }),
  inRole('GET /session/:id', (call) => shownHub(entered(call, id(call, 'id')))),
  inRole('PUT /session/:id/status', (call) => {
    const hub = led(call, id(call, 'id'));
    const isOwner = ownerOf(hub)?.UserId === call.user.Profile.Id;
    if (hub.Status === ENDED && !isOwner) throw forbidden();
    hub.Status = numberIn(call);
    return true;
  }),
  inRole('PUT /session/:id/answer', (call) => {
    if (!is.flag(call.body)) throw new WireFault('the body must be a bare true or false');
    led(call, id(call, 'id')).ShowAnswer = call.body;
    return true;
  }),

  inRole('POST /session/newHubPlan/:id', (call) => {
    const hub = led(call, id(call, 'id'));
    const plan = call.state.plans.find(({ Id }) => Id === numberIn(call));
    if (!plan) throw missing('plan');
    for (const old of call.state.plans) if (old.SessionId === hub.Id) old.SessionId = 0;
    plan.SessionId = hub.Id;
    hub.PlanId = plan.Id;
    const planned = plan.PlanItems.flatMap(({ LeId }) => (LeId ? [LeId] : []));
    for (const lesson of hub.lessons) lesson.PlanId = planned.includes(lesson.LeId) ? plan.Id : 0;
    addLessons(call, hub, planned, plan.Id);
    return true;
  }),
  inRole('POST /session/deleteHubPlan/:id', (call) => {
    const hub = led(call, id(call, 'id'));
    const plan = call.state.plans.find(({ Id }) => Id === numberIn(call));
    if (plan) plan.SessionId = 0;
    hub.PlanId = 0;
    for (const lesson of hub.lessons) lesson.PlanId = 0;
    return true;
  }),

  inRole('GET /sessions/sessiondetails/:id', (call) => {
    const { hub } = entered(call, id(call, 'id'));
    return hub.lessons.map((lesson) => shownLesson(hub, lesson));
  }),
  inRole('GET /sessions/ownedle/:id', (call) => {
    const hub = led(call, id(call, 'id'));
    return libraryOf(call)
      .filter(({ le, SessionId }) => !SessionId && hub.lessons.every(({ LeId }) => LeId !== le.Id))
      .map((entry) => ({
        ...summary(call, entry),
        CountryName: entry.le.Country,
        CityName: entry.le.City,
        SchoolLevels: [{ Name: entry.le.SchoolLevel }],
        Syllabi: [{ Name: entry.le.Syllabus }],
      }));
  }),
  inRole('POST /sessions/listlearningExp/:id', (call) => {
    const hub = led(call, id(call, 'id'));
    const ids = is.list(call.body) ? call.body.filter(is.number) : [];
    if (ids.length === 0) throw new WireFault('the body must be a list of numbers');
    return { m_Item1: addLessons(call, hub, ids) };
  }),
  inRole('DELETE /sessionLe/:id', (call) => {
    const place = id(call, 'id');
    const hub = ledWith(call, 'lesson', ({ lessons: all }) => all.some(({ Id }) => Id === place));
    const lesson = hub.lessons.find(({ Id }) => Id === place);
    const hasAnswers = call.state.answers.some(
      ({ SessionId, LeId }) => SessionId === hub.Id && LeId === lesson?.LeId,
    );
    if (hasAnswers) return TOOK_PART;
    hub.lessons = hub.lessons.filter((each) => each !== lesson);
    return 1;
  }),

  inRole('GET /sessionUsers/:id', (call) => {
    const { hub } = entered(call, id(call, 'id'));
    return shownMembers(hub).map((member) => shownMember(call, hub, member));
  }),
  inRole('GET /session/:id/users/:type', (call) => {
    const hub = led(call, id(call, 'id'));
    const words = (call.query.get('search') ?? '').toLowerCase();
    const wanted = id(call, 'type') === LEARNER ? ['Learner'] : ['Educator', 'Administrator'];
    return call.state.users
      .filter(({ Accounts, Profile: { FirstName, LastName, Email } }) => {
        const groups = Accounts.filter(({ AccountId }) => AccountId === hub.AccountId).flatMap(
          ({ Groups }) => Groups,
        );
        return (
          groups.some(({ Name }) => wanted.includes(Name)) &&
          `${FirstName} ${LastName} ${Email}`.toLowerCase().includes(words)
        );
      })
      .map(({ Profile: { Id, FirstName, LastName, Email } }) => ({
        Id,
        FirstName,
        LastName,
        Email,
      }));
  }),
  inRole('GET /session/user/:id', (call) => {
    const wanted = id(call, 'id');
    const hub = ledWith(call, 'member', ({ members }) => members.some(({ Id }) => Id === wanted));
    const member = hub.members.find(({ Id }) => Id === wanted);
    return member && personOf(call, member.UserId);
  }),
  inRole('GET /session/faci/check', (call) => {
    const owner = ownerOf(led(call, Number(call.query.get('sId'))));
    return (
      domain(call.query.get('email') ?? '') === domain(personOf(call, owner?.UserId ?? 0)?.Email)
    );
  }),
  inRole('POST /sessions/AddUser', addUser),
  inRole('DELETE /sessionUser/:id', (call) => {
    const wanted = id(call, 'id');
    const hub = ledWith(call, 'member', ({ members }) => members.some(({ Id }) => Id === wanted));
    const member = hub.members.find(({ Id }) => Id === wanted);
    return member ? dismiss(call, hub, member) : 0;
  }),
  inRole('PUT /sessionFaciUpdate', replaceEducator),
  inRole('PUT /sessionlearUpdate', (call) => {
    const given = fields(call.body, {
      SessionId: is.number,
      UserId: is.number,
      FacilitatorId: is.number,
      ChangFacilitatorId: is.number,
    });
    const { members } = led(call, given.SessionId);
    const learner = members.find(({ UserId }) => UserId === given.UserId);
    if (learner?.FacilitatorId !== given.FacilitatorId) return 0;
    learner.FacilitatorId = given.ChangFacilitatorId;
    return 1;
  }),

  inRole('GET /session/assessments/:id', (call) => {
    const { hub, member } = entered(call, id(call, 'id'));
    return hub.assessments.map((Id) => ({
      Id,
      Title: assessment.Title,
      SessionId: hub.Id,
      SessionUserId: member.Id,
      SessionUserType: member.UserType,
    }));
  }),
  inRole('DELETE /sessionAssess/:id', (call) => {
    const wanted = id(call, 'id');
    const hub = ledWith(call, 'assessment', ({ assessments }) => assessments.includes(wanted));
    hub.assessments = hub.assessments.filter((each) => each !== wanted);
    return 1;
  }),
];
