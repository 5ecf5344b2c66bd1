// @vitest-environment node
import { expect, test, vi } from 'vitest';
import { testServer } from '../testing/testServer';
import { create, type ForumApi } from './ForumApi';
import { REQUEST_TIMEOUT_MS } from './request';

const server = testServer();
const anyBody = { a: 1 };

const form = () => {
  const formData = new FormData();
  formData.append('accountId', '2');
  return formData;
};

type Row = [line: string, call: (api: ForumApi) => Promise<unknown>, body?: object];

const rowsWithAllHeaders: Row[] = [
  [
    'GET /Topic/GetNewestTopicsByAccountId/2/40/20',
    (api) => api.listNewestTopics(2, 20, 40, 'T', 'R', 'C'),
  ],
  [
    'GET /Topic/GetHighestViewedTopicsByAccountId/2/40/20',
    (api) => api.listHighestViewTopics(2, 20, 40, 'T', 'R', 'C'),
  ],
  [
    'GET /Topic/GetNewestUserTopics/40/20',
    (api) => api.listUserNewestTopics(2, 20, 40, 'T', 'R', 'C'),
  ],
  [
    'GET /Topic/GetNewestChildTopics/40/20',
    (api) => api.listChildNewestTopics(2, 20, 40, 'T', 'R', 'C'),
  ],
  [
    'GET /Topic/GetChildAnnouncements',
    (api) => api.listChildAnnouncements(2, 20, 40, 'T', 'R', 'C'),
  ],
  [
    'GET /Topic/GetTopicsByAccountIdAndCategory/2/PrivateTopics',
    (api) => api.listPrivateTopics(2, 20, 40, 'T', 'R', 'C'),
  ],
  ['GET /Topic/GetAnnouncementsByAccountId/2', (api) => api.listAnnouncements(2, 'T', 'R', 'C')],
  [
    'GET /Topic/GetLatestEditedTopicByUserId/u/10/2',
    (api) => api.listLatestEditedTopics('u', 2, 10, 'T', 'R', 'C'),
  ],
  [
    'POST /Topic/SearchTopic/',
    (api) =>
      api.getTopicsBySearchKeyword(
        { searchText: 's', accountId: 2, categoryType: 'c' },
        'T',
        'R',
        'C',
      ),
    { searchText: 's', accountId: 2, categoryType: 'c' },
  ],
  ['GET /Topic/GetFullTopicDetailsByTopicId/t', (api) => api.getTopicDetail('t', 'T', 'R', 'C')],
  ['POST /Topic/IncreaseTopicViews/t', (api) => api.increaseTopicViewCount('t', 'T', 'R', 'C'), {}],
  ['POST /Topic/CreateTopics/', (api) => api.createTopic(anyBody, 'T', 'R', 'C'), anyBody],
  [
    'POST /Topic/DeleteTopic',
    (api) =>
      api.deleteTopicByTopicId(
        { topicId: 't', accountId: 2, membershipUser_Id: 'u' },
        'T',
        'R',
        'C',
      ),
    { topicId: 't', accountId: 2, membershipUser_Id: 'u' },
  ],
  [
    'POST /Topic/InvitePrivateTopicUsers',
    (api) => api.invitePrivateTopicUsers(anyBody, 'T', 'R', 'C'),
    anyBody,
  ],
  [
    'GET /Post/GetOldestPostsByTopicId/t/40/20/2',
    (api) => api.getOldestPostsByTopicId('t', 40, 20, 2, 'T', 'R', 'C'),
  ],
  [
    'GET /Post/GetNewestPostsByTopicId/t/40/20',
    (api) => api.getNewestPostsByTopicId('t', 40, 20, 2, 'T', 'R', 'C'),
  ],
  [
    'POST /ReportedPost/GetListProperties/ReportType',
    (api) => api.getForumReportTypes('ReportType', 'T', 'R', 'C'),
    {},
  ],
  [
    'GET /User/GetAllUsersByAccountId/2/40/20',
    (api) => api.getForumAllUsers(2, 40, 20, 'T', 'R', 'C'),
  ],
  [
    'GET /User/SearchallUsersByAccountId/2/t',
    (api) => api.getForumAllUsers2(2, 't', 'T', 'R', 'C'),
  ],
  [
    'GET /Role/GetRoleByName/Head%20%26%20Staff%2FA',
    (api) => api.getRoleId('Head & Staff/A', 'T', 'R', 'C'),
  ],
  [
    'GET /SchoolSegmentLevelClass/GetSchoolsByAccountId/2',
    (api) => api.getForumSchoolsByAccountId(2, 'T', 'R', 'C'),
  ],
  [
    'GET /SchoolSegmentLevelClass/GetSegmentBySchoolId/3',
    (api) => api.getForumSegmentBySchoolId(3, 'T', 'R', 'C'),
  ],
  [
    'GET /SchoolSegmentLevelClass/GetLevelsBySegmentId/3',
    (api) => api.getForumLevelBySegmentId(3, 'T', 'R', 'C'),
  ],
  [
    'GET /SchoolSegmentLevelClass/GetClassesByLevelId/3',
    (api) => api.getForumGetClassByLevelId(3, 'T', 'R', 'C'),
  ],
  [
    'POST /User/GetAllUsersBySchoolSegmentLevelClass',
    (api) => api.getAllUsersBySchoolSegmentLevelClass(anyBody, 'T', 'R', 'C'),
    anyBody,
  ],
  ['GET /Chat/GetChatListByUserId/u', (api) => api.getForumGroupChatList('u', 'T', 'R', 'C')],
  [
    'GET /Chat/GetMessagesByChatId/c/40/20',
    (api) => api.getForumMessagesByChatId('c', 40, 20, 'T', 'R', 'C'),
  ],
  [
    'GET /Chat/GetPrivateChatBetweenUsers/u/v',
    (api) => api.getForumChatsByUserId('u', 'v', 40, 'T', 'R', 'C'),
  ],
  [
    'GET /Chat/GetUnreadMessageCountByUserId/u',
    (api) => api.getUnreadMessageCountByUserId('u', 'T', 'R', 'C'),
  ],
  [
    'POST /Chat/CreatePrivateChat',
    (api) => api.forumCreatePrivateChat(anyBody, 'T', 'R', 'C'),
    anyBody,
  ],
  [
    'POST /Chat/SendMessage',
    (api) => api.forumGroupChatSendMessage(anyBody, 'T', 'R', 'C'),
    anyBody,
  ],
  ['POST /Chat/AddUsersToChat', (api) => api.addUsersToChat(anyBody, 'T', 'R', 'C'), anyBody],
  ['POST /Chat/LeaveChat', (api) => api.groupLeaveChat(anyBody, 'T', 'R', 'C'), anyBody],
  ['POST /Chat/DeleteChat', (api) => api.groupDeleteChat(anyBody, 'T', 'R', 'C'), anyBody],
  ['POST /Chat/DeleteMessage', (api) => api.groupDeleteMessage(anyBody, 'T', 'R', 'C'), anyBody],
  [
    'POST /Chat/RemoveUserFromGroupChat',
    (api) => api.groupRemoveUser(anyBody, 'T', 'R', 'C'),
    anyBody,
  ],
];
const rowsWithToken: Row[] = [
  ['POST /Post/CreatePost/', (api) => api.createPost(anyBody, 'T'), anyBody],
  [
    'POST /Post/DeletePost/',
    (api) => api.deletePostByPostId({ postId: 'p', accountId: 2, membershipUser_Id: 'u' }, 'T'),
    { postId: 'p', accountId: 2, membershipUser_Id: 'u' },
  ],
  ['POST /ReportedPost/CreateReportedPost/', (api) => api.reportPost(anyBody, 'T'), anyBody],
  ['GET /SuspendedUser/GetSuspensionTime/u/2', (api) => api.getUserSuspensionTime('u', 2, 'T')],
];

test.each([
  ...rowsWithAllHeaders.map((row) => ({ row, role: 'R', child: 'C' })),
  ...rowsWithToken.map((row) => ({ row, role: 'false', child: 'false' })),
])(
  'the forum request $row.0 has the right headers and body',
  async ({ row: [line, call, body], role, child }) => {
    await call(create(server.baseUrl));
    expect(server.requests).toEqual([
      {
        line: line.replace(' ', ' /service/api/v1.0'),
        headers: {
          'content-type': 'application/json',
          authorization: 'Bearer T',
          'x-tiro-account': role,
          'x-tiro-childaccount': child,
        },
        body: body ? JSON.stringify(body) : '',
      },
    ]);
  },
);

test.each<Row>([
  ['POST /User/GetUserProfileByEmail', (api) => api.getUserInfo(form(), 'T', 'R', '')],
  ['POST /User/GetUserProfileByEmail', (api) => api.getForumUserById(form(), 'T', 'R', '')],
  [
    'POST /Chat/SendAttachmentMessage',
    (api) => api.forumGroupChatSendAttachmentMessage(form(), 'T', 'R', ''),
  ],
  ['POST /Chat/CreateGroupChat', (api) => api.createGroupChat(form(), 'T', 'R', '')],
  ['POST /UploadedFile/UploadTopicImage', (api) => api.updateTopicImage(form(), 'T')],
  ['POST /UploadedFile/UploadPostAttachment', (api) => api.uploadAttachment(form(), 'T')],
])('the body of the forum request %s is a multipart form', async (line, call) => {
  await call(create(server.baseUrl));
  const isUpload = line.includes('UploadedFile');
  expect(server.requests).toMatchObject([
    {
      line: line.replace(' ', ' /service/api/v1.0'),
      headers: {
        'content-type': expect.stringMatching(/^multipart\/form-data; boundary=/),
        'x-tiro-account': isUpload ? 'false' : 'R',
        'x-tiro-childaccount': isUpload ? 'false' : '',
      },
      body: expect.stringContaining('name="accountId"\r\n\r\n2\r\n'),
    },
  ]);
});

test('if a forum request fails because of a network error, it is sent once more', async () => {
  // The first request gets no reply, and the second one is refused with status 470.
  const api = create(server.baseUrl);
  server.reply = (response) =>
    server.requests.length === 1
      ? response.destroy()
      : response.writeHead(470).end('{"reason":"No"}');
  expect(await api.getTopicDetail('t', 'T')).toEqual({
    ok: false,
    status: 470,
    data: { reason: 'No' },
  });

  server.requests = [];
  server.reply = (response) => response.destroy();
  await expect(api.getTopicDetail('t', 'T')).rejects.toThrow('NETWORK_ERROR');
  expect(server.requests).toHaveLength(2);
});

test('after a network error, the request to delete a chat is not repeated, because the chat may have new messages', async () => {
  server.reply = (response) => response.destroy();
  await expect(create(server.baseUrl).groupDeleteChat(anyBody, 'T')).rejects.toThrow(
    'NETWORK_ERROR',
  );
  expect(server.requests).toHaveLength(1);
});

test('if a forum request is sent again after a network error, the timeout counts from the first attempt', async () => {
  // The first request fails, and its repetition gets no reply.
  const api = create(server.baseUrl);
  server.reply = (response) => server.requests.length === 1 && response.destroy();
  const start = Date.now();
  vi.spyOn(REQUEST_TIMEOUT_MS, 'default', 'get').mockReturnValue(3000);
  await expect(api.getTopicDetail('t', 'T')).rejects.toThrow('in time');
  expect(server.requests).toHaveLength(2);
  expect(Date.now() - start).toBeLessThan(4000);
});
