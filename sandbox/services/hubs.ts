import type { Hub, HubUser } from '../../App/storage/records.ts';
import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleCall,
  roleRoute,
} from '../calls.ts';
import * as is from '../guards.ts';
import { lessons } from '../sample/lessons.ts';
import {
  HELPER,
  type HubLesson,
  type HubMember,
  type HubRecord,
  LEARNER,
  OWNER,
} from '../sample/library.ts';
import { guidFor, qrCodePath } from '../sample/people.ts';
import { assessment } from '../sample/plans.ts';
import { hubsOf, lessonSummary, libraryOf } from './lessons.ts';

const ENDED = 3;
const LEARNERS_TOOK_PART = -1;
const MEMBER_TOOK_PART = -2;
const ALREADY_IN_HUB = -2;

const forbidden = () => new HttpError(403, { Message: 'Only educators may change a hub.' });
const notFound = (what: string) => new HttpError(404, { Message: `The ${what} does not exist.` });

function findHub(call: RoleCall, hubId: number) {
  const found = hubsOf(call).find(({ hub }) => hub.Id === hubId);
  if (!found) throw notFound('hub');
  return found;
}

/** Returns a hub that the user may change. Throws a 403 if the user is a learner in it. */
function findEditableHub(call: RoleCall, hubId: number) {
  const { hub, member } = findHub(call, hubId);
  if (member.UserType === LEARNER) throw forbidden();
  return hub;
}

/** Returns the hub for which `has` is true. Throws a 404 if there is none, and a 403 if the user may not change it. */
function findEditableHubWith(call: RoleCall, what: string, has: (hub: HubRecord) => boolean) {
  const found = hubsOf(call).find(({ hub }) => has(hub));
  if (!found) throw notFound(what);
  return findEditableHub(call, found.hub.Id);
}

/** The members that the app lists: all but an owner who was removed from the educators. */
const listedMembers = ({ members }: HubRecord) =>
  members.filter(({ isTeaching = true }) => isTeaching);

function hubReply({ hub, member }: { hub: HubRecord; member: HubMember }): Hub {
  const { members: _m, lessons: _l, assessments: _a, AccountId: _account, ...rest } = hub;
  return { ...rest, MemberCount: listedMembers(hub).length, UserType: member.UserType };
}

const findProfile = ({ state }: RoleCall, UserId: number) =>
  state.users.find(({ Profile }) => Profile.Id === UserId)?.Profile;

function memberReply(call: RoleCall, hub: HubRecord, member: HubMember): HubUser {
  const { FirstName, LastName, Email, ProfileImagePath } = findProfile(call, member.UserId) ?? {};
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

const lessonReply = (hub: HubRecord, { Id, LeId, PlanId = 0 }: HubLesson) => ({
  Id,
  LeId,
  LeName: lessons.get(LeId)?.Name,
  SessionId: hub.Id,
  PlanId,
});

const nextId = (all: { Id: number }[]) => Math.max(0, ...all.map(({ Id }) => Id)) + 1;
const nextMemberId = ({ state }: RoleCall) => nextId(state.hubs.flatMap((hub) => hub.members));

function addLessons(call: RoleCall, hub: HubRecord, ids: number[], PlanId = 0) {
  const fresh = ids.filter((LeId) => !hub.lessons.some((lesson) => lesson.LeId === LeId));
  return fresh.map((LeId) => {
    const Id = nextId(call.state.hubs.flatMap((each) => each.lessons));
    const lesson = { Id, LeId, PlanId, IsAllowedLateSubmission: true };
    hub.lessons.push(lesson);
    return lessonReply(hub, lesson);
  });
}

const emailDomain = (email = '') => email.split('@')[1]?.toLowerCase();
const ownerOf = (hub: HubRecord) => hub.members.find(({ UserType }) => UserType === OWNER);

const numberBody = ({ body }: RoleCall) => {
  if (!is.number(body)) throw new InvalidRequest('the body must be a bare number');
  return body;
};

const hubFields = {
  Name: is.text,
  Description: is.text,
  StartDate: is.date,
  EndDate: is.date,
  Status: is.number,
};

function createHub(call: RoleCall) {
  if (call.role.Name === 'Learner') throw forbidden();
  const { ImagePath: _none, ...input } = checkFields(call.body, {
    ...hubFields,
    ImagePath: is.text,
  });
  const Id = nextId(call.state.hubs);
  const account = call.user.Accounts.find((each) => each.Groups.includes(call.role));
  call.state.hubs.push({
    ...input,
    Id,
    ExtId: guidFor(`hub ${Id} ${Date.now()}`),
    ImagePath: '',
    AccountId: account?.AccountId ?? 0,
    ShowAnswer: false,
    ShowReward: false,
    PlanId: 0,
    QrCodePath: qrCodePath(`hub ${Id}`),
    members: [{ Id: nextMemberId(call), UserId: call.user.Profile.Id, UserType: OWNER }],
    lessons: [],
    assessments: [],
  });
  return Id;
}

function addUser(call: RoleCall) {
  const input = checkFields(call.body, {
    SessionId: is.number,
    UserId: is.number,
    UserType: is.number,
    FacilitatorId: is.number,
  });
  const { members } = findEditableHub(call, input.SessionId);
  const existing = members.find(({ UserId }) => UserId === input.UserId);
  if (existing?.isTeaching === false && input.UserType === HELPER) {
    delete existing.isTeaching;
    return existing.Id;
  }
  if (existing) return ALREADY_IN_HUB;
  const { SessionId: _hub, ...member } = input;
  const Id = nextMemberId(call);
  members.push({ ...member, Id });
  return Id;
}

function removeMember(call: RoleCall, hub: HubRecord, member: HubMember) {
  if (call.state.answers.some(({ SUID }) => SUID === member.Id)) return MEMBER_TOOK_PART;
  if (member.UserType === OWNER) member.isTeaching = false;
  else hub.members = hub.members.filter((each) => each !== member);
  return 1;
}

function replaceEducator(call: RoleCall) {
  const input = checkFields(call.body, {
    SessionId: is.number,
    FacilitatorId: is.number,
    UserId: is.number,
  });
  const hub = findEditableHub(call, input.SessionId);
  const old = hub.members.find(({ UserId }) => UserId === input.FacilitatorId);
  if (!old || !findProfile(call, input.UserId)) return 0;
  const Id = nextMemberId(call);
  if (old.UserType === OWNER) old.isTeaching = false;
  else hub.members = hub.members.filter((member) => member !== old);
  for (const learner of hub.members) {
    if (learner.FacilitatorId === old.UserId) learner.FacilitatorId = input.UserId;
  }
  hub.members.push({ Id, UserId: input.UserId, UserType: HELPER });
  return Id;
}

export const hubRoutes = [
  roleRoute('GET /sessions', (call) => hubsOf(call).map(hubReply)),
  roleRoute('POST /sessions', createHub),
  roleRoute('PUT /session', (call) => {
    const input = checkFields(call.body, {
      ...hubFields,
      Id: is.number,
      ExtId: is.optional(is.text),
      PlanId: is.optional(is.number),
      ShowAnswer: is.optional(is.boolean),
      ImagePath: is.optional(is.text),
    });
    const { Name, Description, StartDate, EndDate, Status } = input;
    const hub = findEditableHub(call, input.Id);
    const { ShowAnswer = hub.ShowAnswer } = input;
    Object.assign(hub, { Name, Description, StartDate, EndDate, Status, ShowAnswer });
    return '';
  }),
  roleRoute('DELETE /sessions/:id', (call) => {
    const hub = findEditableHub(call, numberParam(call, 'id'));
    if (call.state.answers.some(({ SessionId }) => SessionId === hub.Id)) return LEARNERS_TOOK_PART;
    call.state.hubs = call.state.hubs.filter((each) => each !== hub);
    return 1;
  }),
  roleRoute('POST /sessions/coverimg', async (call) => {
    const { sessionId } = is.record(call.body) ? call.body : {};
    const [photo] = call.files;
    if (!photo) throw new InvalidRequest('the field "photo" must hold a file');
    const hub = findEditableHub(call, Number(sessionId));
    hub.ImagePath = await call.saveFile('hub', photo);
    return hub.ImagePath;
  }),
  roleRoute('GET /session/:id', (call) => hubReply(findHub(call, numberParam(call, 'id')))),
  roleRoute('PUT /session/:id/status', (call) => {
    const hub = findEditableHub(call, numberParam(call, 'id'));
    const isOwner = ownerOf(hub)?.UserId === call.user.Profile.Id;
    if (hub.Status === ENDED && !isOwner) throw forbidden();
    hub.Status = numberBody(call);
    return true;
  }),
  roleRoute('PUT /session/:id/answer', (call) => {
    if (!is.boolean(call.body)) throw new InvalidRequest('the body must be a bare true or false');
    findEditableHub(call, numberParam(call, 'id')).ShowAnswer = call.body;
    return true;
  }),

  roleRoute('POST /session/newHubPlan/:id', (call) => {
    const hub = findEditableHub(call, numberParam(call, 'id'));
    const plan = call.state.plans.find(({ Id }) => Id === numberBody(call));
    if (!plan) throw notFound('plan');
    for (const old of call.state.plans) if (old.SessionId === hub.Id) old.SessionId = 0;
    plan.SessionId = hub.Id;
    hub.PlanId = plan.Id;
    const planned = plan.PlanItems.flatMap(({ LeId }) => (LeId ? [LeId] : []));
    for (const lesson of hub.lessons) lesson.PlanId = planned.includes(lesson.LeId) ? plan.Id : 0;
    addLessons(call, hub, planned, plan.Id);
    return true;
  }),
  roleRoute('POST /session/deleteHubPlan/:id', (call) => {
    const hub = findEditableHub(call, numberParam(call, 'id'));
    const plan = call.state.plans.find(({ Id }) => Id === numberBody(call));
    if (plan) plan.SessionId = 0;
    hub.PlanId = 0;
    for (const lesson of hub.lessons) lesson.PlanId = 0;
    return true;
  }),

  roleRoute('GET /sessions/sessiondetails/:id', (call) => {
    const { hub } = findHub(call, numberParam(call, 'id'));
    return hub.lessons.map((lesson) => lessonReply(hub, lesson));
  }),
  roleRoute('GET /sessions/ownedle/:id', (call) => {
    const hub = findEditableHub(call, numberParam(call, 'id'));
    return libraryOf(call)
      .filter(({ le, SessionId }) => !SessionId && hub.lessons.every(({ LeId }) => LeId !== le.Id))
      .map((entry) => ({
        ...lessonSummary(call, entry),
        CountryName: entry.le.Country,
        CityName: entry.le.City,
        SchoolLevels: [{ Name: entry.le.SchoolLevel }],
        Syllabi: [{ Name: entry.le.Syllabus }],
      }));
  }),
  roleRoute('POST /sessions/listlearningExp/:id', (call) => {
    const hub = findEditableHub(call, numberParam(call, 'id'));
    const ids = is.list(call.body) ? call.body.filter(is.number) : [];
    if (ids.length === 0) throw new InvalidRequest('the body must be a list of numbers');
    return { m_Item1: addLessons(call, hub, ids) };
  }),
  roleRoute('DELETE /sessionLe/:id', (call) => {
    const linkId = numberParam(call, 'id');
    const hub = findEditableHubWith(call, 'lesson', ({ lessons: all }) =>
      all.some(({ Id }) => Id === linkId),
    );
    const lesson = hub.lessons.find(({ Id }) => Id === linkId);
    const hasAnswers = call.state.answers.some(
      ({ SessionId, LeId }) => SessionId === hub.Id && LeId === lesson?.LeId,
    );
    if (hasAnswers) return LEARNERS_TOOK_PART;
    hub.lessons = hub.lessons.filter((each) => each !== lesson);
    return 1;
  }),

  roleRoute('GET /sessionUsers/:id', (call) => {
    const { hub } = findHub(call, numberParam(call, 'id'));
    return listedMembers(hub).map((member) => memberReply(call, hub, member));
  }),
  roleRoute('GET /session/:id/users/:type', (call) => {
    const hub = findEditableHub(call, numberParam(call, 'id'));
    const words = (call.query.get('search') ?? '').toLowerCase();
    const removedId =
      numberParam(call, 'type') === LEARNER ? ['Learner'] : ['Educator', 'Administrator'];
    return call.state.users
      .filter(({ Accounts, Profile: { FirstName, LastName, Email } }) => {
        const groups = Accounts.filter(({ AccountId }) => AccountId === hub.AccountId).flatMap(
          ({ Groups }) => Groups,
        );
        return (
          groups.some(({ Name }) => removedId.includes(Name)) &&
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
  roleRoute('GET /session/user/:id', (call) => {
    const removedId = numberParam(call, 'id');
    const hub = findEditableHubWith(call, 'member', ({ members }) =>
      members.some(({ Id }) => Id === removedId),
    );
    const member = hub.members.find(({ Id }) => Id === removedId);
    return member && findProfile(call, member.UserId);
  }),
  roleRoute('GET /session/faci/check', (call) => {
    const owner = ownerOf(findEditableHub(call, Number(call.query.get('sId'))));
    return (
      emailDomain(call.query.get('email') ?? '') ===
      emailDomain(findProfile(call, owner?.UserId ?? 0)?.Email)
    );
  }),
  roleRoute('POST /sessions/AddUser', addUser),
  roleRoute('DELETE /sessionUser/:id', (call) => {
    const removedId = numberParam(call, 'id');
    const hub = findEditableHubWith(call, 'member', ({ members }) =>
      members.some(({ Id }) => Id === removedId),
    );
    const member = hub.members.find(({ Id }) => Id === removedId);
    return member ? removeMember(call, hub, member) : 0;
  }),
  roleRoute('PUT /sessionFaciUpdate', replaceEducator),
  roleRoute('PUT /sessionlearUpdate', (call) => {
    const input = checkFields(call.body, {
      SessionId: is.number,
      UserId: is.number,
      FacilitatorId: is.number,
      ChangFacilitatorId: is.number,
    });
    const { members } = findEditableHub(call, input.SessionId);
    const learner = members.find(({ UserId }) => UserId === input.UserId);
    if (learner?.FacilitatorId !== input.FacilitatorId) return 0;
    learner.FacilitatorId = input.ChangFacilitatorId;
    return 1;
  }),

  roleRoute('GET /session/assessments/:id', (call) => {
    const { hub, member } = findHub(call, numberParam(call, 'id'));
    return hub.assessments.map((Id) => ({
      Id,
      Title: assessment.Title,
      SessionId: hub.Id,
      SessionUserId: member.Id,
      SessionUserType: member.UserType,
    }));
  }),
  roleRoute('DELETE /sessionAssess/:id', (call) => {
    const removedId = numberParam(call, 'id');
    const hub = findEditableHubWith(call, 'assessment', ({ assessments }) =>
      assessments.includes(removedId),
    );
    hub.assessments = hub.assessments.filter((each) => each !== removedId);
    return 1;
  }),
];
