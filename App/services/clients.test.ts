// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import { configure } from '../shell/store/Config';
import { testServer } from '../testing/testServer';
import * as Auth from './AuthApi';
import * as Country from './CountryApi';
import * as Planner from './PlannerApi';
import * as Sessions from './SessionsApi';
import * as Store from './StoreApi';
import * as User from './UserApi';
import * as WebApp from './WebAppApi';

const server = testServer();
const accountHeaders = { authorization: 'Bearer T', 'x-tiro-account': 'R' };
const tokenHeader = { authorization: 'Bearer T' };
const clientHeader = { 'x-tiro-client': 'ios' };
const encodedForm = {
  'cache-control': 'no-cache',
  'content-type': 'application/x-www-form-urlencoded',
};

type Row<Api> = [
  line: string,
  call: (api: Api) => Promise<unknown>,
  body?: string,
  headers?: Record<string, string>,
];
const testRequests = <Api>(create: (base: string) => Api, rows: Row<Api>[]) =>
  test.each(rows)(
    'the request %s has the right headers and body',
    async (line, call, body = '', headers = accountHeaders) => {
      await call(create(server.baseUrl));
      const type = body && !('content-type' in headers) && { 'content-type': 'application/json' };
      expect(server.requests).toEqual([
        { line: line.replace(' ', ' /service'), headers: { ...headers, ...type }, body },
      ]);
    },
  );

beforeAll(() =>
  configure({
    clientId: 'app',
    clientSecret: 's&1',
    clientIdExternalLogin: 'social',
    clientSecretExternalLogin: 's2',
    webAppApi: `${server.baseUrl}/web`,
  }),
);
afterAll(() => configure({}));

const scope = 'scope=openid%20offline_access%20tiro_auth_api';
const externalSignIn = (provider: string, consent = '') =>
  `client_id=social&client_secret=s2&grant_type=external&token=key&provider=${provider}&${scope}&reqdate=20210305${consent}&username=a%2Bb%40c.d&firstname=A&lastname=B`;

testRequests(Auth.create, [
  [
    'POST /connect/token',
    (api) => api.signIn('a b', 'x&y'),
    `client_id=app&client_secret=s%261&${scope}&grant_type=password&password=x%26y&username=a%20b`,
    encodedForm,
  ],
  [
    'POST /connect/token',
    (api) => api.refreshToken('r'),
    `client_id=app&client_secret=s%261&${scope}&grant_type=refresh_token&refresh_token=r`,
    encodedForm,
  ],
  [
    'POST /connect/token',
    (api) => api.refreshExternalToken('r'),
    `client_id=social&client_secret=s2&${scope}&grant_type=refresh_token&refresh_token=r`,
    encodedForm,
  ],
  [
    'POST /connect/token',
    (api) => api.googleSignIn('key', 'a+b@c.d', 'A', 'B', '20210305'),
    externalSignIn('google', '&forceConsentPrompt=true'),
    encodedForm,
  ],
  [
    'POST /connect/token',
    (api) => api.facebookSignIn('key', 'a+b@c.d', 'A', 'B', '20210305'),
    externalSignIn('facebook'),
    encodedForm,
  ],
  [
    'POST /connect/token',
    (api) => api.appleSignIn('key', 'a+b@c.d', 'A', 'B', '20210305'),
    externalSignIn('apple'),
    encodedForm,
  ],
  [
    'POST /user/resendactivation2',
    (api) => api.resendConfirmationEmail('a', 'p@c.d'),
    '{"UserName":"a","ParentEmail":"p@c.d"}',
    {},
  ],
]);

testRequests(User.create, [
  ['GET /api/accounts/isserverready', (api) => api.hello(), '', {}],
  ['GET /users/accts', (api) => api.getUserRoles('T'), '', { ...tokenHeader, ...clientHeader }],
  [
    'GET /web/account/getnormalizedaccountname?accountName=A%20%26%20B',
    (api) => api.getNormalizedAccountName('T', 'A & B'),
    '',
    { ...tokenHeader, ...clientHeader },
  ],
  [
    'PUT /users/lastactive',
    (api) => api.updateLastActiveAccount('T', 'R'),
    '{}',
    { ...accountHeaders, ...clientHeader },
  ],
  ['GET /users/feature/Wikipedia/tier', (api) => api.getUserFeatureTier('T', 'R', 'Wikipedia')],
  [
    'POST /api/accounts/qr',
    (api) => api.getAccountInfoByQrCode('a"b', 'T'),
    String.raw`"a\"b"`,
    tokenHeader,
  ],
  [
    'POST /api/accounts/register',
    (api) =>
      api.register(
        'u',
        'e@c.d',
        'F',
        'L',
        'p',
        'q',
        'ip',
        'Ci',
        'Re',
        'CH',
        '2010-01-02',
        'p@c.d',
        true,
        false,
      ),
    'username=u&email=e%40c.d&FirstName=F&LastName=L&password=p&confirmpassword=q&IPAddress=ip&City=Ci&Region=Re&CountryCode=CH&ParentEmail=p%40c.d&NeedParentalConsent=true&DOB=2010-01-02&Newsletter=false',
    encodedForm,
  ],
  [
    'POST /api/accounts/regtoken',
    (api) => api.registerAnonymousToken('push', 2),
    '{"devicetype":2,"token":"push"}',
    {},
  ],
  [
    'POST /api/accounts/userregtoken',
    (api) => api.registerUserToken('T', 'push', 2),
    '{"devicetype":2,"token":"push"}',
    tokenHeader,
  ],
  [
    'POST /api/accounts/userUnregDeviceToken',
    (api) => api.unregisterUserToken('T', 'push', 2),
    '{"devicetype":2,"token":"push"}',
    tokenHeader,
  ],
  [
    'POST /api/accounts/ChangePassword',
    (api) => api.changePassword('T', 'o', 'n', 'm', 'R'),
    '{"OldPassword":"o","NewPassword":"n","ConfirmPassword":"m"}',
  ],
  ['POST /api/accounts/forgotpassword', (api) => api.resetPassword('e'), '{"email":"e"}', {}],
  ['GET /api/accounts/child', (api) => api.listUser('T', 'R')],
  [
    'POST /api/accounts/child',
    (api) => api.inviteUser('T', 'e', 'F', 'L', 'R'),
    '{"Email":"e","FirstName":"F","LastName":"L"}',
  ],
  ['PUT /api/accounts/child', (api) => api.deleteUser('T', 'e', 'R'), '{"Email":"e","Status":2}'],
  ['POST /api/accounts/invite', (api) => api.inviteUserToPlan('T', 'e', 'R'), '{"Email":"e"}'],
  [
    'POST /users/hub/invite',
    (api) => api.inviteUserToHub('e', 3, 2, true, 'p', 'T', 'R'),
    '{"Email":"e","FirstName":"FN","LastName":"LN","Status":0,"SessionId":3,"HubUserType":2,"NeedParentalConsent":true,"ParentEmail":"p"}',
  ],
]);

testRequests(Country.create, [['GET /allcountries', (api) => api.getCountryList(), '', {}]]);

const offlinePlan = {
  Name: 'n',
  StartDate: 's',
  EndDate: 'e',
  ExtId: 'x',
  ImagePath: 'i',
  Introduction: 'h',
  Introduction_MarkDown: 'm',
  UserId: 1,
};
const item = { PlanId: 0, PlanExtId: 'x', Id: 7, ExtId: 'y', Name: 'i' };
testRequests(Planner.create, [
  ['GET /plans', (api) => api.getPlans('T', 'R')],
  ['GET /fullplans', (api) => api.getFullPlans('T', 'R')],
  ['GET /fullplan/4', (api) => api.getPlanById('T', 4, 'R')],
  ['GET /timetable/2021-03-05', (api) => api.getTimetableByMonth('T', '2021-03-05', 'R')],
  [
    'POST /plans',
    (api) => api.createNewPlan('T', offlinePlan, 'R'),
    '{"Name":"n","StartDate":"s","EndDate":"e","ExtId":"x","Introduction":"h","Introduction_MarkDown":"m"}',
  ],
  [
    'PUT /plans',
    (api) => api.editPlan('T', { ...offlinePlan, Id: 4 }, 'R'),
    '{"Name":"n","StartDate":"s","EndDate":"e","ImagePath":"i","ExtId":"x","Id":4}',
  ],
  [
    'POST /plans',
    (api) => api.duplicatePlan('T', { Name: 'n', UserId: 1 }, 'R'),
    '{"Name":"n","UserId":1}',
  ],
  ['DELETE /plans/0?extId=x', (api) => api.deletePlan('T', offlinePlan, 'R')],
  [
    'DELETE /plans/4/date/03-05-2021?planExtId=',
    (api) => api.deletePlanDay('T', 4, null, '03-05-2021', 'R'),
  ],
  [
    'POST /plans/0/items?planExtId=x',
    (api) => api.createNewPlanItem('T', item, 'R'),
    JSON.stringify(item),
  ],
  [
    'PUT /plans/4/items?planExtId=x',
    (api) => api.editPlanItem('T', { ...item, PlanId: 4 }, 'R'),
    JSON.stringify({ ...item, PlanId: 4 }),
  ],
  [
    'DELETE /plans/0/items/7?planItemExtId=y&planExtId=x',
    (api) => api.deletePlanItem('T', item, 'R'),
  ],
  ['POST /plans/share/4', (api) => api.sharePlan('T', 4, [{ a: 1 }], 'R'), '[{"a":1}]'],
  ['GET /plan/share/4', (api) => api.getSharedUserList('T', 4, 'R')],
  ['DELETE /plans/share/4/9', (api) => api.deleteShareInvitation('T', 9, 4, 'R')],
]);

const hub = { Id: 3, Name: 'h', ImagePath: 'i' };
testRequests(Sessions.create, [
  ['GET /sessions?queryType=0', (api) => api.list('T', 'R')],
  ['GET /session/3', (api) => api.get(3, 'T', 'R')],
  ['POST /sessions', (api) => api.createHub('T', 'R', hub), '{"Id":3,"Name":"h","ImagePath":""}'],
  ['PUT /session', (api) => api.editHub('T', 'R', hub), '{"Id":3,"Name":"h","ImagePath":"i"}'],
  ['DELETE /sessions/3', (api) => api.deleteHub(3, 'T', 'R')],
  ['PUT /session/3/status', (api) => api.updateHubStatus('T', 'R', 3, 2), '2'],
  ['PUT /session/3/answer', (api) => api.updateShowAnswer(3, false, 'T', 'R'), 'false'],
  ['POST /session/newHubPlan/3', (api) => api.addNewPlan(3, 4, 'T', 'R'), '4'],
  ['POST /session/deleteHubPlan/3', (api) => api.deletePlan(3, 4, 'T', 'R'), '4'],
  ['GET /sessions/sessiondetails/3', (api) => api.getLes(3, 'T', 'R')],
  ['GET /sessions/ownedle/3', (api) => api.getAvailableLesToBeAdded(3, 'T', 'R')],
  ['POST /sessions/listlearningExp/3', (api) => api.addLesToHub(3, [5, 6], 'T', 'R'), '[5,6]'],
  ['DELETE /sessionLe/8', (api) => api.deleteLe(8, 'T', 'R')],
  ['GET /sessionUsers/3', (api) => api.getUsers(3, 'T', 'R')],
  ['GET /session/3/users/2?search=a%2Bb%26c', (api) => api.searchForUser(3, 2, 'a+b&c', 'T', 'R')],
  ['GET /session/user/9', (api) => api.getUserById(9, 'T', 'R')],
  [
    'GET /session/faci/check?sId=3&email=a%2Bb%40c.d',
    (api) => api.checkEducatorDomain(3, 'a+b@c.d', 'T', 'R'),
  ],
  [
    'POST /sessions/AddUser',
    (api) => api.addUser({ SessionId: 3, UserId: 1, UserType: 3, FacilitatorId: 2 }, 'T', 'R'),
    '{"SessionId":3,"UserId":1,"UserType":3,"FacilitatorId":2}',
  ],
  ['DELETE /sessionUser/9', (api) => api.removeUser(9, 'T', 'R')],
  [
    'PUT /sessionFaciUpdate',
    (api) => api.reassignFacilitator(3, 2, 1, 'T', 'R'),
    '{"SessionId":3,"FacilitatorId":2,"UserId":1}',
  ],
  [
    'PUT /sessionlearUpdate',
    (api) => api.reassignLearner(3, 1, 2, 4, 'T', 'R'),
    '{"SessionId":3,"UserId":1,"FacilitatorId":2,"ChangFacilitatorId":4}',
  ],
  ['GET /session/assessments/3', (api) => api.getAssessments(3, 'T', 'R')],
  ['DELETE /sessionAssess/8', (api) => api.deleteAssessment(8, 'T', 'R')],
]);

testRequests(Store.create, [
  ['POST /api/purchase/qr', (api) => api.scanQrCode('a"\\b', 'T', 'R'), String.raw`"a\"\\b"`],
]);

test('the URLs for printing plans and hubs contain the role key, and for hubs also the account name', () => {
  const api = WebApp.create('https://w.example/');
  expect(api.printPdfUrl('R')).toBe('https://w.example/R/plan/app/print');
  expect(api.printHubUrl('a b', 'R')).toBe('https://w.example/a%20b/R/app/hubprint');
});

const uploadPhoto = (base: string) => {
  const photo = { uri: 'data:image/png;base64,cGl4ZWxz', name: 'me.png' };
  return User.create(base).uploadProfilePhoto('T', photo, 'R');
};

test('cover images and profile photos are uploaded as multipart forms', async () => {
  const form = new FormData();
  form.append('sessionId', '3');
  await Sessions.create(server.baseUrl).uploadCoverImage(form, 'T', 'R');
  expect(server.requests[0]?.body).toContain('name="sessionId"\r\n\r\n3\r\n');

  expect(await uploadPhoto(server.baseUrl)).toBe('');
  expect(server.requests[1]).toMatchObject({
    line: 'POST /service/api/accounts/profilepic',
    headers: { ...accountHeaders, 'content-type': expect.stringMatching(/^multipart/) },
    body: expect.stringContaining(
      'name="profile"; filename="me.png"\r\nContent-Type: image/png\r\n\r\npixels\r\n',
    ),
  });
});

test('if the server does not reply with status 200 or cannot be reached, the upload of a profile photo throws an error', async () => {
  server.reply = (response) => response.writeHead(201).end('later');
  await expect(uploadPhoto(server.baseUrl)).rejects.toThrow('201 Created: later');
  await expect(uploadPhoto('http://127.0.0.1:1')).rejects.toThrow('NETWORK_ERROR');
});
