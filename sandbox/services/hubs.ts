/*
 * Lets users create, read, change and delete hubs together with their members, lessons, plan and
 * assessments. Requests for an existing hub look it up among the hubs that `hubsOf` gives for the
 * user, and changes also require that the user is not a learner in it. The lookups return the
 * stored record itself, so assigning to its fields changes the shared state without a separate
 * save. Missing records and missing rights end in HTTP errors, whereas some refusals, such as
 * removing something that learners have answered, are normal replies with a code of zero or less.
 * Replies are built from the records by small functions that leave out internal fields.
 */
import type { Hub, HubUser } from '../../App/storage/records.ts';
import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleRequest,
  roleRoute,
} from '../routes.ts';
import { lessons } from '../sample/lessons.ts';
import {
  CO_EDUCATOR,
  type HubLesson,
  type HubMember,
  type HubRecord,
  LEARNER,
  OWNER,
} from '../sample/library.ts';
import { guidFor, qrCodePath } from '../sample/people.ts';
import { assessment } from '../sample/plans.ts';
import { hubsOf, lessonSummary, libraryOf } from './lessons.ts';

/**
 * Once a hub has this status, only its owner may change the status again.
 */
const ENDED = 3;
/**
 * Reply of the routes that delete a hub or one of its lessons when there are answers for it.
 * Nothing is deleted in that case.
 */
const LEARNERS_TOOK_PART = -1;
/**
 * Has the same value as `ALREADY_IN_HUB`. The two don't clash because one is a reply to removing a
 * member and the other to adding one.
 */
const MEMBER_TOOK_PART = -2;
const ALREADY_IN_HUB = -2;

const forbidden = () => new HttpError(403, { Message: 'Only educators may change a hub.' });
const notFound = (recordName: string) =>
  new HttpError(404, { Message: `The ${recordName} does not exist.` });

/**
 * Returns the hub together with the membership of the user, which holds their rights. A hub that
 * `hubsOf` does not list for the user gives the same 404 as one that does not exist.
 */
function findHub(request: RoleRequest, hubId: number) {
  const found = hubsOf(request).find(({ hub }) => hub.Id === hubId);
  if (!found) throw notFound('hub');
  return found;
}

/** Returns a hub that the user may change. Throws a 403 if the user is a learner in it. */
function findEditableHub(request: RoleRequest, hubId: number) {
  const { hub, member } = findHub(request, hubId);
  // The type of membership in this hub decides, not the role of the request. Owners and
  // co-educators both pass.
  if (member.UserType === LEARNER) throw forbidden();
  return hub;
}

/** Returns the hub for which `matches` is true. Throws a 404 if there is none, or a 403 if the user can't change it. */
function findEditableHubWith(
  request: RoleRequest,
  recordName: string,
  matches: (hub: HubRecord) => boolean,
) {
  // For routes whose path names a member, lesson or assessment but no hub. The search shows which
  // hub holds the record; the second lookup by id then applies the check for learners.
  const found = hubsOf(request).find(({ hub }) => matches(hub));
  if (!found) throw notFound(recordName);
  return findEditableHub(request, found.hub.Id);
}

/** Returns the members that the app shows. An owner who was removed from the educators stays a member, but hidden. */
const listedMembers = ({ members }: HubRecord) =>
  members.filter(({ isTeaching = true }) => isTeaching);

/**
 * Removes the internal lists and the account from the record and passes on all the rest, so a
 * field added to `HubRecord` appears in the reply unless it is taken out here too. `UserType` is
 * that of the requesting user, and hidden owners are not counted.
 */
function hubReply({ hub, member }: { hub: HubRecord; member: HubMember }): Hub {
  const {
    members: _members,
    lessons: _lessons,
    assessments: _assessments,
    AccountId: _account,
    ...rest
  } = hub;
  return { ...rest, MemberCount: listedMembers(hub).length, UserType: member.UserType };
}

const findProfile = ({ state }: RoleRequest, UserId: number) =>
  state.users.find(({ Profile }) => Profile.Id === UserId)?.Profile;

/**
 * `Id` identifies the membership, `UserId` the person. An owner is shown as a co-educator, and a
 * member without an educator gets 0 as `FacilitatorId`. If the profile is missing, the name fields
 * are undefined but the member is still listed.
 */
function memberReply(request: RoleRequest, hub: HubRecord, member: HubMember): HubUser {
  const { FirstName, LastName, Email, ProfileImagePath } =
    findProfile(request, member.UserId) ?? {};
  return {
    Id: member.Id,
    UserId: member.UserId,
    SessionId: hub.Id,
    UserType: member.UserType === LEARNER ? LEARNER : CO_EDUCATOR,
    FacilitatorId: member.FacilitatorId ?? 0,
    FirstName,
    LastName,
    Email,
    ProfileImagePath,
  };
}

/**
 * `Id` is the entry in the hub and `LeId` the lesson itself. `PlanId` is set only for lessons that
 * the plan of the hub contains: if plan 7 has an item with lesson 12, that lesson gets 7, and a
 * lesson added by hand gets 0.
 */
function lessonReply({ state }: RoleRequest, hub: HubRecord, { Id, LeId }: HubLesson) {
  const plan = state.plans.find((each) => each.Id === hub.PlanId);
  const PlanId = plan?.PlanItems.some((item) => item.LeId === LeId) ? plan.Id : 0;
  return { Id, LeId, LeName: lessons.get(LeId)?.Name, SessionId: hub.Id, PlanId };
}

/**
 * One more than the highest id: 3 and 7 give 8. The extra 0 makes an empty list give 1, where
 * `Math.max` without arguments would return -Infinity.
 */
const nextId = (all: { Id: number }[]) => Math.max(0, ...all.map(({ Id }) => Id)) + 1;
/**
 * Counts over the members of all hubs, because routes such as `DELETE /sessionUser/:id` find a
 * member by this id alone.
 */
const nextMemberId = ({ state }: RoleRequest) => nextId(state.hubs.flatMap((hub) => hub.members));

/**
 * Adds the lessons that the hub doesn't have yet and returns replies for those only. If all of
 * them are there already, the result is an empty list.
 */
function addLessons(request: RoleRequest, hub: HubRecord, ids: number[]) {
  const newIds = ids.filter((LeId) => !hub.lessons.some((lesson) => lesson.LeId === LeId));
  return newIds.map((LeId) => {
    // Has to be computed inside the loop, after the previous lesson was pushed. With 10 as the
    // highest id, two new lessons get 11 and 12; computed once in advance, the id would be the
    // same for both.
    const Id = nextId(request.state.hubs.flatMap((each) => each.lessons));
    const lesson = { Id, LeId, IsAllowedLateSubmission: true };
    hub.lessons.push(lesson);
    return lessonReply(request, hub, lesson);
  });
}

/**
 * Gives the part after the `@` in lower case, so that domains can be compared regardless of case.
 * Text without an `@` gives undefined.
 */
const emailDomain = (email = '') => email.split('@')[1]?.toLowerCase();
/**
 * Searches all members, not just the listed ones, so an owner who was removed from the educators
 * is still found.
 */
const ownerOf = (hub: HubRecord) => hub.members.find(({ UserType }) => UserType === OWNER);

/**
 * Some routes get a bare JSON number instead of an object, which `checkFields` is not used for.
 */
const readNumberBody = ({ body }: RoleRequest) => {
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

/**
 * Creates a hub with the user as its owner and first member, and returns the id of the hub. The
 * role decides here, as there is no membership to look at yet.
 */
function createHub(request: RoleRequest) {
  if (request.role.Name === 'Learner') throw forbidden();
  // `ImagePath` has to be sent but its value is dropped. A hub starts without an image and gets
  // one through `POST /sessions/coverimg`.
  const { ImagePath: _none, ...input } = checkFields(request.body, {
    ...hubFields,
    ImagePath: is.text,
  });
  const Id = nextId(request.state.hubs);
  // Compares role objects by identity. The account found here later limits which users can be
  // searched for as members of the hub.
  const account = request.user.Accounts.find((each) => each.Groups.includes(request.role));
  // `ownerOf` relies on the owner entry made here. A `PlanId` of 0 means that the hub has no plan.
  request.state.hubs.push({
    ...input,
    Id,
    ExtId: guidFor(`hub ${Id} ${Date.now()}`),
    ImagePath: '',
    AccountId: account?.AccountId ?? 0,
    ShowAnswer: false,
    ShowReward: false,
    PlanId: 0,
    QrCodePath: qrCodePath(`hub ${Id}`),
    members: [{ Id: nextMemberId(request), UserId: request.user.Profile.Id, UserType: OWNER }],
    lessons: [],
    assessments: [],
  });
  return Id;
}

/**
 * Returns the id of the membership, or a negative code if the user is in the hub already.
 */
function addUser(request: RoleRequest) {
  const input = checkFields(request.body, {
    SessionId: is.number,
    UserId: is.number,
    UserType: is.number,
    FacilitatorId: is.number,
  });
  const { members } = findEditableHub(request, input.SessionId);
  const existing = members.find(({ UserId }) => UserId === input.UserId);
  // A hidden owner who is added as a co-educator becomes visible again, with the old member id and
  // still as owner. Added as a learner, the same person gets `ALREADY_IN_HUB`.
  if (existing?.isTeaching === false && input.UserType === CO_EDUCATOR) {
    delete existing.isTeaching;
    return existing.Id;
  }
  if (existing) return ALREADY_IN_HUB;
  // The hub id is left out because members are stored inside their hub.
  const { SessionId: _hub, ...member } = input;
  const Id = nextMemberId(request);
  members.push({ ...member, Id });
  return Id;
}

function removeMember(request: RoleRequest, hub: HubRecord, member: HubMember) {
  // `SUID` in an answer is the id of a membership. Members with answers are kept, so that their
  // answers still point to somebody.
  if (request.state.answers.some(({ SUID }) => SUID === member.Id)) return MEMBER_TOOK_PART;
  // The owner is hidden instead of removed, since the status route and the check of email domains
  // still need to find them through `ownerOf`.
  if (member.UserType === OWNER) member.isTeaching = false;
  else hub.members = hub.members.filter((each) => each !== member);
  return 1;
}

/**
 * Puts another user in the place of an educator and hands over the learners. Returns the new
 * member id, or 0 without any change if the old educator is not in the hub or the new user is
 * unknown.
 */
function replaceEducator(request: RoleRequest) {
  const input = checkFields(request.body, {
    SessionId: is.number,
    FacilitatorId: is.number,
    UserId: is.number,
  });
  const hub = findEditableHub(request, input.SessionId);
  const oldEducator = hub.members.find(({ UserId }) => UserId === input.FacilitatorId);
  if (!oldEducator || !findProfile(request, input.UserId)) return 0;
  // Taken while the old educator is still in the list. Afterwards, the highest id could be gone
  // and the new member would get the id of the old one.
  const Id = nextMemberId(request);
  if (oldEducator.UserType === OWNER) oldEducator.isTeaching = false;
  else hub.members = hub.members.filter((member) => member !== oldEducator);
  // `FacilitatorId` holds a user id, not a member id. When user 9 replaces user 5, learners with 5
  // get 9 and the others keep their educator.
  for (const learner of hub.members) {
    if (learner.FacilitatorId === oldEducator.UserId) learner.FacilitatorId = input.UserId;
  }
  // The new educator is a co-educator even when the owner is replaced, so the ownership of the hub
  // does not move.
  hub.members.push({ Id, UserId: input.UserId, UserType: CO_EDUCATOR });
  return Id;
}

export const hubRoutes = [
  roleRoute('GET /sessions', (request) => hubsOf(request).map(hubReply)),
  roleRoute('POST /sessions', createHub),
  roleRoute('PUT /session', (request) => {
    const input = checkFields(request.body, {
      ...hubFields,
      Id: is.number,
      ExtId: is.optional(is.text),
      PlanId: is.optional(is.number),
      ShowAnswer: is.optional(is.boolean),
      ImagePath: is.optional(is.text),
    });
    // Picks out the fields that this route may change. `ExtId`, `PlanId` and `ImagePath` are
    // accepted in the body but not applied; the plan and the image have routes of their own.
    const { Name, Description, StartDate, EndDate, Status } = input;
    const hub = findEditableHub(request, input.Id);
    // The default applies only if the field is missing, so a sent `false` does switch the answers
    // off.
    const { ShowAnswer = hub.ShowAnswer } = input;
    Object.assign(hub, { Name, Description, StartDate, EndDate, Status, ShowAnswer });
    return '';
  }),
  roleRoute('DELETE /sessions/:id', (request) => {
    const hub = findEditableHub(request, numberParam(request, 'id'));
    // A single answer in the hub is enough to keep it.
    if (request.state.answers.some(({ SessionId }) => SessionId === hub.Id))
      return LEARNERS_TOOK_PART;
    request.state.hubs = request.state.hubs.filter((each) => each !== hub);
    return 1;
  }),
  roleRoute('POST /sessions/coverimg', async (request) => {
    // A body that is not a record leads to `Number(undefined)`, which is NaN and equals no hub id,
    // so the request ends in a 404.
    const { sessionId } = is.record(request.body) ? request.body : {};
    const [photo] = request.files;
    if (!photo) throw new InvalidRequest('the field "photo" must hold a file');
    // The hub is looked up before the file is saved, so a request without the right to change it
    // leaves no file behind.
    const hub = findEditableHub(request, Number(sessionId));
    hub.ImagePath = await request.saveFile('hub', photo);
    return hub.ImagePath;
  }),
  roleRoute('GET /session/:id', (request) =>
    hubReply(findHub(request, numberParam(request, 'id'))),
  ),
  roleRoute('PUT /session/:id/status', (request) => {
    const hub = findEditableHub(request, numberParam(request, 'id'));
    // An owner who is hidden from the educators still counts here and can reopen an ended hub.
    const isOwner = ownerOf(hub)?.UserId === request.user.Profile.Id;
    if (hub.Status === ENDED && !isOwner) throw forbidden();
    hub.Status = readNumberBody(request);
    return true;
  }),
  roleRoute('PUT /session/:id/answer', (request) => {
    // Tests the type and not the truth of the value, because `false` is a valid body.
    if (!is.boolean(request.body))
      throw new InvalidRequest('the body must be a bare true or false');
    findEditableHub(request, numberParam(request, 'id')).ShowAnswer = request.body;
    return true;
  }),

  roleRoute('POST /session/newHubPlan/:id', (request) => {
    const hub = findEditableHub(request, numberParam(request, 'id'));
    const plan = request.state.plans.find(({ Id }) => Id === readNumberBody(request));
    if (!plan) throw notFound('plan');
    // Must run before the new link is set. It releases the plans that point to this hub, including
    // the chosen one if it was linked already, and would otherwise undo the line below.
    for (const otherPlan of request.state.plans)
      if (otherPlan.SessionId === hub.Id) otherPlan.SessionId = 0;
    plan.SessionId = hub.Id;
    hub.PlanId = plan.Id;
    // Leaves out plan items without a lesson.
    const plannedLeIds = plan.PlanItems.flatMap(({ LeId }) => (LeId ? [LeId] : []));
    // Lessons that the hub has already are not added twice, and lessons from an earlier plan stay.
    addLessons(request, hub, plannedLeIds);
    return true;
  }),
  roleRoute('POST /session/deleteHubPlan/:id', (request) => {
    const hub = findEditableHub(request, numberParam(request, 'id'));
    const plan = request.state.plans.find(({ Id }) => Id === readNumberBody(request));
    // The link is stored on both sides, so both are reset. An unknown plan id still clears the
    // side of the hub. The lessons that came with the plan remain in the hub.
    if (plan) plan.SessionId = 0;
    hub.PlanId = 0;
    return true;
  }),

  roleRoute('GET /sessions/sessiondetails/:id', (request) => {
    // Uses `findHub`, so learners can read the lessons as well.
    const { hub } = findHub(request, numberParam(request, 'id'));
    return hub.lessons.map((lesson) => lessonReply(request, hub, lesson));
  }),
  roleRoute('GET /sessions/ownedle/:id', (request) => {
    const hub = findEditableHub(request, numberParam(request, 'id'));
    // Offers the lessons that can still be added: entries of the library that belong to no hub and
    // are not in this one. For a hub without lessons, `every` is true and the second condition
    // excludes nothing.
    return libraryOf(request)
      .filter(({ le, SessionId }) => !SessionId && hub.lessons.every(({ LeId }) => LeId !== le.Id))
      .map((entry) => ({
        ...lessonSummary(request, entry),
        CountryName: entry.le.Country,
        CityName: entry.le.City,
        SchoolLevels: [{ Name: entry.le.SchoolLevel }],
        Syllabi: [{ Name: entry.le.Syllabus }],
      }));
  }),
  roleRoute('POST /sessions/listlearningExp/:id', (request) => {
    const hub = findEditableHub(request, numberParam(request, 'id'));
    // Entries that are not numbers are dropped silently: `[4, "x", 9]` adds 4 and 9. The request
    // fails only if no number is left.
    const ids = is.list(request.body) ? request.body.filter(is.number) : [];
    if (ids.length === 0) throw new InvalidRequest('the body must be a list of numbers');
    return { m_Item1: addLessons(request, hub, ids) };
  }),
  roleRoute('DELETE /sessionLe/:id', (request) => {
    // The id of the entry in the hub, not of the lesson. Answers are stored by hub and `LeId`, so
    // the entry has to be found before they can be searched.
    const hubLessonId = numberParam(request, 'id');
    const hub = findEditableHubWith(request, 'lesson', ({ lessons: all }) =>
      all.some(({ Id }) => Id === hubLessonId),
    );
    const lesson = hub.lessons.find(({ Id }) => Id === hubLessonId);
    const hasAnswers = request.state.answers.some(
      ({ SessionId, LeId }) => SessionId === hub.Id && LeId === lesson?.LeId,
    );
    if (hasAnswers) return LEARNERS_TOOK_PART;
    hub.lessons = hub.lessons.filter((each) => each !== lesson);
    return 1;
  }),

  roleRoute('GET /sessionUsers/:id', (request) => {
    const { hub } = findHub(request, numberParam(request, 'id'));
    return listedMembers(hub).map((member) => memberReply(request, hub, member));
  }),
  roleRoute('GET /session/:id/users/:type', (request) => {
    const hub = findEditableHub(request, numberParam(request, 'id'));
    const searchText = (request.query.get('search') ?? '').toLowerCase();
    // Any type other than `LEARNER` searches for educators, which includes administrators.
    const roleNames =
      numberParam(request, 'type') === LEARNER ? ['Learner'] : ['Educator', 'Administrator'];
    return request.state.users
      .filter(({ Accounts, Profile: { FirstName, LastName, Email } }) => {
        // Counts only the groups in the account of the hub. A user who is an educator in another
        // account but a learner in this one is offered as a learner.
        const groups = Accounts.filter(({ AccountId }) => AccountId === hub.AccountId).flatMap(
          ({ Groups }) => Groups,
        );
        // Names and email are searched as one text, so a search can run from the first name into
        // the last name. Without a search text, all users with a fitting role match.
        return (
          groups.some(({ Name }) => roleNames.includes(Name)) &&
          `${FirstName} ${LastName} ${Email}`.toLowerCase().includes(searchText)
        );
      })
      .map(({ Profile: { Id, FirstName, LastName, Email } }) => ({
        Id,
        FirstName,
        LastName,
        Email,
      }));
  }),
  roleRoute('GET /session/user/:id', (request) => {
    const memberId = numberParam(request, 'id');
    const hub = findEditableHubWith(request, 'member', ({ members }) =>
      members.some(({ Id }) => Id === memberId),
    );
    const member = hub.members.find(({ Id }) => Id === memberId);
    return member && findProfile(request, member.UserId);
  }),
  roleRoute('GET /session/faci/check', (request) => {
    // Compares the domain of the given email with that of the owner, who may be hidden. The result
    // is a plain true or false.
    const owner = ownerOf(findEditableHub(request, Number(request.query.get('sId'))));
    return (
      emailDomain(request.query.get('email') ?? '') ===
      emailDomain(findProfile(request, owner?.UserId ?? 0)?.Email)
    );
  }),
  roleRoute('POST /sessions/AddUser', addUser),
  roleRoute('DELETE /sessionUser/:id', (request) => {
    const memberId = numberParam(request, 'id');
    const hub = findEditableHubWith(request, 'member', ({ members }) =>
      members.some(({ Id }) => Id === memberId),
    );
    const member = hub.members.find(({ Id }) => Id === memberId);
    // Passes on the code of `removeMember`: 1 when the member was removed or hidden, or -2 when
    // there are answers.
    return member ? removeMember(request, hub, member) : 0;
  }),
  roleRoute('PUT /sessionFaciUpdate', replaceEducator),
  roleRoute('PUT /sessionlearUpdate', (request) => {
    const input = checkFields(request.body, {
      SessionId: is.number,
      UserId: is.number,
      FacilitatorId: is.number,
      ChangFacilitatorId: is.number,
    });
    const { members } = findEditableHub(request, input.SessionId);
    const learner = members.find(({ UserId }) => UserId === input.UserId);
    // The request must name the current educator of the learner. If learner 3 has educator 5, a
    // change from 5 to 9 works, while a change from 6 to 9 returns 0 and alters nothing. An
    // unknown learner gives 0 as well.
    if (learner?.FacilitatorId !== input.FacilitatorId) return 0;
    learner.FacilitatorId = input.ChangFacilitatorId;
    return 1;
  }),

  roleRoute('GET /session/assessments/:id', (request) => {
    const { hub, member } = findHub(request, numberParam(request, 'id'));
    // A hub stores only the ids of its assessments. `SessionUserId` and `SessionUserType` describe
    // the membership of the requesting user, so the same hub gives different replies to different
    // members.
    return hub.assessments.map((Id) => ({
      Id,
      Title: assessment.Title,
      SessionId: hub.Id,
      SessionUserId: member.Id,
      SessionUserType: member.UserType,
    }));
  }),
  roleRoute('DELETE /sessionAssess/:id', (request) => {
    const assessmentId = numberParam(request, 'id');
    const hub = findEditableHubWith(request, 'assessment', ({ assessments }) =>
      assessments.includes(assessmentId),
    );
    // Takes the id out of the list of the hub and touches nothing else.
    hub.assessments = hub.assessments.filter((each) => each !== assessmentId);
    return 1;
  }),
];
