import type { Hub, HubAssessments, HubUser, Le, User } from '../storage/records';
import { path } from './address';
import { account, service } from './service';
import type { RoleKey, Token } from './who';

/** A lesson in a hub. `Id` is the id of this entry, `LeId` that of the lesson. */
export type HubLe = {
  Id: number;
  LeId: number;
  LeName?: string;
  SessionId?: number;
  PlanId?: number;
};
export type NewHubMember = {
  SessionId: number;
  UserId: number;
  /** 2 educator, 3 learner. */
  UserType: number;
  /** The `UserId` of a learner's educator. */
  FacilitatorId?: number;
};

/** Requests about hubs. The server calls them sessions. */
export function create(base: string) {
  const send = service(base);
  return {
    list: (token: Token, roleKey: RoleKey) =>
      send.list<Hub[]>('GET', '/sessions?queryType=0', account(token, roleKey)),
    get: (hubId: number, token: Token, roleKey: RoleKey) =>
      send.record<Hub>('GET', path`/session/${hubId}`, account(token, roleKey)),
    /** Returns the new hub's id. The cover is not sent: upload it with `uploadCoverImage` afterwards. */
    createHub: (token: Token, roleKey: RoleKey, hub: Partial<Hub>) =>
      send.value<number>('POST', '/sessions', account(token, roleKey), { ...hub, ImagePath: '' }),
    editHub: (token: Token, roleKey: RoleKey, hub: Hub) =>
      send('PUT', '/session', account(token, roleKey), hub),
    /** Returns 1, or -1 if the hub can't be deleted because learners have taken part in it. */
    deleteHub: (hubId: number, token: Token, roleKey: RoleKey) =>
      send.value<number>('DELETE', path`/sessions/${hubId}`, account(token, roleKey)),
    updateHubStatus: (token: Token, roleKey: RoleKey, hubId: number, status: number) =>
      send('PUT', path`/session/${hubId}/status`, account(token, roleKey), status),
    updateShowAnswer: (hubId: number, showAnswer: boolean, token: Token, roleKey: RoleKey) =>
      send('PUT', path`/session/${hubId}/answer`, account(token, roleKey), showAnswer),
    /** The form has the fields `sessionId` and `photo`. Returns the picture's path on the server. */
    uploadCoverImage: (form: FormData, token: Token, roleKey: RoleKey) =>
      send<string>('POST', '/sessions/coverimg', account(token, roleKey), form),

    addNewPlan: (hubId: number, planId: number, token: Token, roleKey: RoleKey) =>
      send('POST', path`/session/newHubPlan/${hubId}`, account(token, roleKey), planId),
    deletePlan: (hubId: number, planId: number, token: Token, roleKey: RoleKey) =>
      send('POST', path`/session/deleteHubPlan/${hubId}`, account(token, roleKey), planId),

    getLes: (hubId: number, token: Token, roleKey: RoleKey) =>
      send.list<HubLe[]>('GET', path`/sessions/sessiondetails/${hubId}`, account(token, roleKey)),
    getAvailableLesToBeAdded: (hubId: number, token: Token, roleKey: RoleKey) =>
      send.list<Le[]>('GET', path`/sessions/ownedle/${hubId}`, account(token, roleKey)),
    addLesToHub: (hubId: number, leIds: number[], token: Token, roleKey: RoleKey) =>
      send.record<{ m_Item1: HubLe[] }>(
        'POST',
        path`/sessions/listlearningExp/${hubId}`,
        account(token, roleKey),
        leIds,
      ),
    /** Returns 1, or -1 if the lesson can't be removed because learners have taken part in it. */
    deleteLe: (hubLeId: number, token: Token, roleKey: RoleKey) =>
      send.value<number>('DELETE', path`/sessionLe/${hubLeId}`, account(token, roleKey)),

    getUsers: (hubId: number, token: Token, roleKey: RoleKey) =>
      send.list<HubUser[]>('GET', path`/sessionUsers/${hubId}`, account(token, roleKey)),
    searchForUser: (
      hubId: number,
      hubUserType: number,
      text: string,
      token: Token,
      roleKey: RoleKey,
    ) =>
      send.list<User[]>(
        'GET',
        path`/session/${hubId}/users/${hubUserType}?search=${text}`,
        account(token, roleKey),
      ),
    getUserById: (memberId: number, token: Token, roleKey: RoleKey) =>
      send.record<User>('GET', path`/session/user/${memberId}`, account(token, roleKey)),
    /** Returns whether the e-mail address belongs to the school of the hub's owner. */
    checkEducatorDomain: (hubId: number, email: string, token: Token, roleKey: RoleKey) =>
      send.value<boolean>(
        'GET',
        path`/session/faci/check?sId=${hubId}&email=${email}`,
        account(token, roleKey),
      ),
    /** Returns the new member's id, or -2 if the user is a member already. */
    addUser: (member: NewHubMember, token: Token, roleKey: RoleKey) =>
      send.value<number>('POST', '/sessions/AddUser', account(token, roleKey), member),
    /** Returns 1, or -2 if the member can't be removed because they have taken part in a lesson. */
    removeUser: (memberId: number, token: Token, roleKey: RoleKey) =>
      send.value<number>('DELETE', path`/sessionUser/${memberId}`, account(token, roleKey)),
    /** Returns the new educator's member id. */
    reassignFacilitator: (
      SessionId: number,
      FacilitatorId: number,
      UserId: number,
      token: Token,
      roleKey: RoleKey,
    ) =>
      send.value<number>('PUT', '/sessionFaciUpdate', account(token, roleKey), {
        SessionId,
        FacilitatorId,
        UserId,
      }),
    /** Returns 0 if the learner was not moved. */
    reassignLearner: (
      SessionId: number,
      UserId: number,
      FacilitatorId: number,
      ChangFacilitatorId: number,
      token: Token,
      roleKey: RoleKey,
    ) =>
      send.value<number>('PUT', '/sessionlearUpdate', account(token, roleKey), {
        SessionId,
        UserId,
        FacilitatorId,
        ChangFacilitatorId,
      }),

    getAssessments: (hubId: number, token: Token, roleKey: RoleKey) =>
      send.list<HubAssessments[]>(
        'GET',
        path`/session/assessments/${hubId}`,
        account(token, roleKey),
      ),
    /** Returns 0 if the assessment was not deleted. */
    deleteAssessment: (assessmentId: number, token: Token, roleKey: RoleKey) =>
      send.value<number>('DELETE', path`/sessionAssess/${assessmentId}`, account(token, roleKey)),
  };
}
