import type { Hub, HubAssessments, HubUser, Le, User } from '../storage/records';
import { path } from './address';
import { account, service } from './service';
import type { RoleKey, Token } from './who';

/** A lesson's place in a hub; `Id` is the place's own. */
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

/** Hubs, which the learning service calls sessions. */
export function create(base: string) {
  const send = service(base);
  return {
    list: (token: Token, roleKey: RoleKey) =>
      send.list<Hub[]>('GET', '/sessions?queryType=0', account(token, roleKey)),
    get: (hubId: number, token: Token, roleKey: RoleKey) =>
      send.record<Hub>('GET', path`/session/${hubId}`, account(token, roleKey)),
    /** Answers the new hub's id; its picture follows by `uploadCoverImage`. */
    createHub: (token: Token, roleKey: RoleKey, hub: Partial<Hub>) =>
      send.word<number>('POST', '/sessions', account(token, roleKey), { ...hub, ImagePath: '' }),
    editHub: (token: Token, roleKey: RoleKey, hub: Hub) =>
      send('PUT', '/session', account(token, roleKey), hub),
    /** Answers 1, or -1 when learners took part and the hub stays. */
    deleteHub: (hubId: number, token: Token, roleKey: RoleKey) =>
      send.word<number>('DELETE', path`/sessions/${hubId}`, account(token, roleKey)),
    updateHubStatus: (token: Token, roleKey: RoleKey, hubId: number, status: number) =>
      send('PUT', path`/session/${hubId}/status`, account(token, roleKey), status),
    updateShowAnswer: (hubId: number, showAnswer: boolean, token: Token, roleKey: RoleKey) =>
      send('PUT', path`/session/${hubId}/answer`, account(token, roleKey), showAnswer),
    /** The form holds `sessionId` and `photo`; answers the picture's path. */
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
    /** Answers 1, or -1 when learners took part and the lesson stays. */
    deleteLe: (hubLeId: number, token: Token, roleKey: RoleKey) =>
      send.word<number>('DELETE', path`/sessionLe/${hubLeId}`, account(token, roleKey)),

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
    /** Answers whether the address belongs to the hub owner's school. */
    checkEducatorDomain: (hubId: number, email: string, token: Token, roleKey: RoleKey) =>
      send.word<boolean>(
        'GET',
        path`/session/faci/check?sId=${hubId}&email=${email}`,
        account(token, roleKey),
      ),
    /** Answers the new member's id, or -2 for somebody who is in the hub already. */
    addUser: (member: NewHubMember, token: Token, roleKey: RoleKey) =>
      send.word<number>('POST', '/sessions/AddUser', account(token, roleKey), member),
    /** Answers 1, or -2 when the member took part in a lesson and stays. */
    removeUser: (memberId: number, token: Token, roleKey: RoleKey) =>
      send.word<number>('DELETE', path`/sessionUser/${memberId}`, account(token, roleKey)),
    /** Answers the new educator's member id. */
    reassignFacilitator: (
      SessionId: number,
      FacilitatorId: number,
      UserId: number,
      token: Token,
      roleKey: RoleKey,
    ) =>
      send.word<number>('PUT', '/sessionFaciUpdate', account(token, roleKey), {
        SessionId,
        FacilitatorId,
        UserId,
      }),
    /** Answers 0 when the learner was not moved. */
    reassignLearner: (
      SessionId: number,
      UserId: number,
      FacilitatorId: number,
      ChangFacilitatorId: number,
      token: Token,
      roleKey: RoleKey,
    ) =>
      send.word<number>('PUT', '/sessionlearUpdate', account(token, roleKey), {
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
    /** Answers 0 when the assessment was not deleted. */
    deleteAssessment: (assessmentId: number, token: Token, roleKey: RoleKey) =>
      send.word<number>('DELETE', path`/sessionAssess/${assessmentId}`, account(token, roleKey)),
  };
}
