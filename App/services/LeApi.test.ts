// @vitest-environment node
import { expect, test } from 'vitest';
import { AppConfig } from '../shell/store/Config';
import { testServer } from '../testing/testServer';
import { create, type LeApi } from './LeApi';

const server = testServer();
const accountHeaders = { authorization: 'Bearer T', 'x-tiro-account': 'R' };
const folderContext = { token: 'T', grpExtId: 'R', userId: 1, accountId: 2, roleName: 'Learner' };
const date = '2021-03-05T14:30:00+08:00';
const encodedDate = '2021-03-05T14%3A30%3A00%2B08%3A00';
const equations = [{ EquationMML: '<math/>' }];

type Row = [line: string, call: (api: LeApi) => Promise<unknown>, body?: string];

test.each<Row>([
  ['GET /fulllearningexp/5/3', (api) => api.get(5, 3, 'T', 'R')],
  [
    'GET /learningexps/library/0/100/a%20b',
    (api) => api.list('/learningexps/library/0/100/a%20b', 'T', 'R'),
  ],
  [
    'GET /learningexps/GetLEsByCategoryId/9/20/100/a%20b',
    (api) => api.listFolder('T', 'R', 9, 20, 100, 'a%20b'),
  ],
  [
    'GET /learningexps/GetLEsByCategoryId/9/20/100/',
    (api) => api.listFolder('T', 'R', 9, 20, 100, ''),
  ],
  [
    'GET /learningexp/GetLeCompletionByUserId/1/5/3',
    (api) => api.getLeCompletionByUserId('T', 'R', 1, 5, 3),
  ],
  ['GET /learningexps/PlannerLE', (api) => api.getPlannerLe('T', 'R')],
  ['GET /sessions/3/resultsstatus/5', (api) => api.getSessionResultStatus('T', 'R', 3, 5)],
  ['GET /sessions/anw/summary/3/5', (api) => api.getSessionAnswerSummary('T', 'R', 3, 5)],
  [
    'POST /session/message/start',
    (api) => api.notifyLearners('T', 5, 3, 'R'),
    '{"LeId":5,"SessionId":3}',
  ],
  ['POST /favourite/5/0', (api) => api.favoriteLE(5, 'T', 'R')],
  ['DELETE /favourite/5/0', (api) => api.unfavoriteLE(5, 'T', 'R')],
  [
    'POST /lereview/',
    (api) => api.submitReview('T', 'good', 4, 5, 'R'),
    '{"Review":"good","Rating":4,"LeId":5,"Type":1}',
  ],
  [
    'POST /getlearningexpcategory',
    (api) => api.getAllFolders('T', 'R'),
    '{"PageName":"Library","GetAll":true}',
  ],
  [
    'POST /getlearningexpcategory',
    (api) => api.getFoldersInFolder(folderContext, 9),
    '{"RoleName":"Learner","ParentId":9,"AccountId":2,"UserId":1,"PageName":"Library"}',
  ],
  [
    'POST /learningexpcategory',
    (api) => api.createFolder(folderContext, 'New', 9),
    '{"ParentId":9,"UserId":1,"Title":"New","AccountId":2,"RoleName":"Learner","PageName":"Library"}',
  ],
  [
    'PUT /learningexpcategory',
    (api) => api.renameFolder(folderContext, { Id: 8, Title: 'New' }),
    '{"Id":8,"Title":"New","RoleName":"Learner","AccountId":2,"UserId":1,"PageName":"Library"}',
  ],
  ['DELETE /learningexpcategory/8', (api) => api.deleteFolder('T', 'R', 8)],
  ['GET /getlesconnectedtocategory/Library/8', (api) => api.getLesInFolder('T', 'R', 8)],
  ['GET /getlesconnectedtocategory/Library/0', (api) => api.getLesInRootFolder('/any', 'T', 'R')],
  [
    'POST /connectlecatgory',
    (api) => api.connectLes('T', 'R', [5, 6], [3, 0], 8),
    '{"LEId":[5,6],"SessionId":[3,0],"CategoryId":8,"PageName":"Library"}',
  ],
  ['GET /sessions/sessionresults/mobile/5/null', (api) => api.syncAnswers(5, 0, 'T', 'R')],
  ['GET /sessions/sessionresults/mobile/5/3', (api) => api.syncAnswers(5, 3, 'T', 'R')],
  [
    'POST /session/result',
    (api) => api.submitAnswer('T', 3, 7, 'a', date, 's', 'e', 'R', equations),
    `{"SessionId":3,"QuestionId":7,"Answer":"a","StartTime":"s","EndTime":"e","AnsweredDate":"${date}","LitstOfEquations":[{"EquationMML":"<math/>"}]}`,
  ],
  [
    `DELETE /session/attachment/4?answeredDate=${encodedDate}`,
    (api) => api.removeAnswerAttachment('T', 4, 'R', date),
  ],
  [
    'POST /journal',
    (api) => api.submitReflection('T', null, 0, 6, 'c', date, 'R'),
    `{"phaseId":6,"content":"c","AnsweredDate":"${date}"}`,
  ],
  [
    'POST /journal',
    (api) => api.submitReflection('T', 4, 3, 6, 'c', date, 'R'),
    `{"phaseId":6,"content":"c","AnsweredDate":"${date}","sessionId":3,"id":4}`,
  ],
  [
    'POST /session/StartIndividualMCQ',
    (api) => api.startIndividualTimer('T', 3, 7, 's', 'R'),
    '{"SessionId":3,"QuestionId":7,"StartTime":"s"}',
  ],
  [
    'POST /session/StartOveralLE',
    (api) => api.startOverallTimer('T', 3, 5, 's', 'R'),
    '{"SessionId":3,"LeId":5,"StartTime":"s"}',
  ],
  [
    'POST /session/EndOveralLE',
    (api) => api.endOverallTimer('T', 3, 5, 'e', 'R'),
    '{"SessionId":3,"LeId":5,"EndTime":"e"}',
  ],
  [
    'GET /sessions/GetIndividualStartTimesForLE/mobile/5/3',
    (api) => api.syncIndividualTimersForLE('T', 3, 5, 'R'),
  ],
  [
    'GET /sessions/GetSessionLeTimer?sessionId=3&LeId=5',
    (api) => api.syncOverallTimer('T', 3, 5, 'R'),
  ],
  ['GET /journals', (api) => api.listJournal('T', 'R')],
  [
    'POST /journal',
    (api) => api.createJournal('T', 'x', 'n', 'a < "b" & c', 'j', 'd', 'R', equations),
    String.raw`{"ExtId":"x","Name":"n","Content":"a < \"b\" & c","JournalDate":"j","AnsweredDate":"d","ContentText":"<p>a &lt; &quot;b&quot; &amp; c</p>","ContentMarkdown":"a < \"b\" & c","LitstOfEquations":[{"EquationMML":"<math/>"}]}`,
  ],
  [
    'PUT /journal',
    (api) => api.updateJournal('T', 'x', 4, 'n', 'c', 'j', 'd', 'R', []),
    '{"Id":4,"ExtId":"x","Name":"n","Content":"c","JournalDate":"j","AnsweredDate":"d","ContentText":"<p>c</p>","ContentMarkdown":"c","LitstOfEquations":[]}',
  ],
  ['DELETE /journal/4?extId=x', (api) => api.deleteJournal('T', 4, 'x', 'R')],
  [
    `DELETE /journal/attachment/4?answeredDate=${encodedDate}`,
    (api) => api.removeJournalAttachment('T', 4, 'R', date),
  ],
  ['GET /fullassessment/all', (api) => api.getFullAssessment('T', 'R')],
  ['GET /sessions/assessmentresults/8/9', (api) => api.getAssessmentAnswers('T', 8, 9, 'R')],
  [
    'POST /session/assessment/result',
    (api) => api.submitAssessment('T', 3, 6, 8, 'a', 'd', 4, 9, 'R'),
    '{"SessionId":3,"ARID":4,"SUID":9,"AssessmentTaskId":6,"AssessmentId":8,"AssessmentResultAnswer":"a","AnsweredDate":"d","isAnswerUpdate":true}',
  ],
  [
    `DELETE /assessment/attachment/4?answeredDate=${encodedDate}`,
    (api) => api.removeAssessmentAnswerAttachment('T', 4, 'R', date),
  ],
  ['GET /assessments/comments', (api) => api.getAssessmentComments('T', 'R')],
  ['GET /sessions/comments', (api) => api.getComments('T', 'R')],
  ['GET /session/comments?sId=3&leId=5', (api) => api.getCommentsInLe('T', 3, 5, 'R')],
])('the request %s has the right headers and body', async (line, call, body = '') => {
  await call(create(server.baseUrl));
  expect(server.requests).toEqual([
    {
      line: line.replace(' ', ' /service'),
      headers: body ? { ...accountHeaders, 'content-type': 'application/json' } : accountHeaders,
      body,
    },
  ]);
});

test('the choices of the library filter are loaded from the server in the setting `countryApi`', async () => {
  const originalUrl = AppConfig.countryApi;
  AppConfig.countryApi = `${server.baseUrl}/country/`;
  const api = create('http://127.0.0.1:1');
  await api.getAllCountries('T', 'R');
  await api.getAllCities('T', 'R', 'CH');
  await api.getAllSubjects('T', 'R');
  await api.getAllSchoolLevels('T', 'R');
  await api.getAllSyllabus('T', 'R');
  AppConfig.countryApi = originalUrl;
  const lists = ['countries', 'cities/CH', 'subjects', 'school_levels', 'syllabi'];
  expect(server.requests).toEqual(
    lists.map((list) => ({
      line: `GET /service/country/${list}`,
      headers: accountHeaders,
      body: '',
    })),
  );
});
