import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleCall,
  roleRoute,
  type UserCall,
  userRoute,
} from '../calls.ts';
import * as is from '../guards.ts';
import type { StoredPost, StoredTopic, TopicKind } from '../sample/forum.ts';
import { guidFor, SCHOOL, type User } from '../sample/people.ts';
import { NO_DATE } from './lessons.ts';

const MAX_POSTS_PER_MINUTE = 5;
const SUSPENSION_MS = 30 * 60_000;
const BANNED_WORDS = ['stupid', 'idiot', 'loser', 'moron', 'dumb', 'shut up'];
const ALLOWED_FILES = /\.(png|jpe?g|gif|mp3|m4a|wav|webm|mp4|mov|pdf|txt|docx?|xlsx?|pptx?)$/i;
const FILE_NOT_ALLOWED = '00000000-0000-0000-0000-000000000000';

/** The forum has its own ids for users. */
export const forumId = ({ Profile }: User) => guidFor(`forum user ${Profile.Id}`);
const now = () => new Date().toISOString();
/** Children's accounts (21 to 29) have no forum of their own: they use that of their school. */
export const forumAccountId = (accountId: number) =>
  accountId > SCHOOL && accountId < 30 ? SCHOOL : accountId;

export const forumUser = (user: User) => ({
  id: forumId(user),
  userName: user.Profile.Email,
  firstName: user.Profile.FirstName,
  lastName: user.Profile.LastName,
  email: user.Profile.Email,
  avatar: user.Profile.ProfileImagePath,
});
export const findForumUser = ({ state }: UserCall, userId: number) => {
  const user = state.users.find(({ Profile }) => Profile.Id === userId);
  return user && forumUser(user);
};
const roleOf = (user: User | undefined) => user?.Accounts[0]?.Groups[0]?.Name ?? 'Guest';

const postsOf = ({ state }: UserCall, topic: StoredTopic) =>
  state.forum.posts.filter((post) => post.topic === topic.id);

const topicReply = (call: UserCall, topic: StoredTopic) => ({
  id: topic.id,
  accountId: topic.accountId,
  name: topic.name,
  category: { name: topic.kind, slug: topic.kind },
  user: findForumUser(call, topic.author),
  users: topic.invited.map((userId) => findForumUser(call, userId)),
  tags: topic.tags.map((tag) => ({ tag })),
  createDate: topic.createDate,
  editDate: topic.editDate,
  startDate: topic.startDate,
  endDate: topic.endDate,
  views: topic.views,
  numberOfPosts: postsOf(call, topic).length,
  post_Id: postsOf(call, topic).find(({ isTopicStarter }) => isTopicStarter)?.id,
  topicImage: topic.topicImage,
});
const postReply = (call: UserCall, { topic, author, ...post }: StoredPost) => ({
  ...post,
  topic_Id: topic,
  user: findForumUser(call, author),
  membershipUser_Id: findForumUser(call, author)?.id,
  role: { roleName: roleOf(call.state.users.find(({ Profile }) => Profile.Id === author)) },
});

const canSee = ({ user }: UserCall, { kind, author, invited }: StoredTopic) =>
  kind !== 'PrivateTopics' || [author, ...invited].includes(user.Profile.Id);

const newestFirst = (one: { editDate: string }, other: { editDate: string }) =>
  Date.parse(other.editDate) - Date.parse(one.editDate);

const topicsOf = (call: UserCall, accountId: number, ...kinds: TopicKind[]) =>
  call.state.forum.topics
    .filter((topic) => topic.accountId === forumAccountId(accountId) && kinds.includes(topic.kind))
    .filter((topic) => canSee(call, topic))
    .sort(newestFirst);

/** Returns the part of the list that `:offset` and `:take` in the path ask for. */
const topicPage = (call: UserCall, topics: StoredTopic[]) => {
  const offset = numberParam(call, 'offset');
  return {
    topics: topics
      .slice(offset, offset + numberParam(call, 'take'))
      .map((topic) => topicReply(call, topic)),
  };
};
const accountOf = (call: RoleCall) =>
  call.user.Accounts.find(({ Groups }) => Groups.includes(call.role))?.AccountId ?? SCHOOL;

function findTopic(call: UserCall, topicId: string | undefined) {
  const topic = call.state.forum.topics.find((each) => each.id === topicId);
  if (!topic) throw new HttpError(404, { Message: 'The topic does not exist.' });
  return topic;
}

/** Refuses a request whose author is not the signed-in user. */
export function checkAuthor({ user }: UserCall, claimed: unknown) {
  if (claimed !== forumId(user))
    throw new InvalidRequest('the forum id is not that of the signed-in user');
}

function checkSuspension({ state, user }: UserCall) {
  const { posts, suspensions } = state.forum;
  const isRecent = ({ author, dateCreated }: StoredPost) =>
    author === user.Profile.Id && Date.now() - Date.parse(dateCreated) < 60_000;
  if (posts.filter(isRecent).length >= MAX_POSTS_PER_MINUTE) {
    suspensions[user.Profile.Id] ??= new Date(Date.now() + SUSPENSION_MS).toISOString();
  }
  if (Date.parse(suspensions[user.Profile.Id] ?? '') > Date.now()) {
    throw new HttpError(470, { reason: 'You wrote more than five posts within a minute.' });
  }
}

const findBannedWords = (words: string) =>
  BANNED_WORDS.filter((word) => new RegExp(`\\b${word}\\b`, 'i').test(words));

const authorFields = {
  id: is.text,
  accountId: is.number,
  membershipUser_Id: is.text,
  pending: is.boolean,
  Role_Id: is.optional(is.text),
};

function createTopic(call: RoleCall) {
  const input = checkFields(call.body, {
    ...authorFields,
    name: is.text,
    content: is.text,
    tags: is.list,
    categoryType: is.text,
    ignoreAcademicYear: is.boolean,
    schoolId: is.number,
  });
  checkAuthor(call, input.membershipUser_Id);
  const { topics, posts } = call.state.forum;
  const existing = topics.find((topic) => topic.id === input.id);
  if (existing) return topicReply(call, existing);
  checkSuspension(call);
  const found = {
    title: findBannedWords(input.name),
    content: findBannedWords(input.content),
    tags: input.tags.map(String).filter((tag) => findBannedWords(tag).length > 0),
  };
  if (Object.values(found).some(({ length }) => length > 0)) throw new HttpError(400, found);
  if (input.categoryType !== 'Topics' && input.categoryType !== 'PrivateTopics') {
    throw new InvalidRequest('"categoryType" must be "Topics" or "PrivateTopics"');
  }
  const topic: StoredTopic = {
    id: input.id,
    accountId: forumAccountId(input.accountId),
    kind: input.categoryType,
    name: input.name,
    author: call.user.Profile.Id,
    tags: input.tags.map(String),
    createDate: now(),
    editDate: now(),
    views: 0,
    invited: [],
  };
  topics.push(topic);
  posts.push({
    id: guidFor(`starter ${input.id}`),
    topic: input.id,
    author: call.user.Profile.Id,
    postContent: input.content,
    dateCreated: now(),
    isTopicStarter: true,
    files: [],
  });
  return topicReply(call, topic);
}

function createPost(call: UserCall) {
  const input = checkFields(call.body, {
    ...authorFields,
    topic_Id: is.text,
    postContent: is.text,
    ipAddress: is.text,
    inReplyTo: is.text,
  });
  checkAuthor(call, input.membershipUser_Id);
  const existing = call.state.forum.posts.find((post) => post.id === input.id);
  if (existing) return postReply(call, existing);
  const topic = findTopic(call, input.topic_Id);
  checkSuspension(call);
  const content = findBannedWords(input.postContent);
  if (content.length > 0) throw new HttpError(400, { content });
  const post: StoredPost = {
    id: input.id,
    topic: topic.id,
    author: call.user.Profile.Id,
    postContent: input.postContent,
    dateCreated: now(),
    isTopicStarter: false,
    files: [],
  };
  call.state.forum.posts.push(post);
  topic.editDate = now();
  return postReply(call, post);
}

/** Saves the file of a form. `filename` is undefined if files of this type are not allowed. */
async function saveUpload(call: UserCall) {
  const [file] = call.files;
  if (!file || !is.record(call.body)) throw new InvalidRequest('a form with a file is needed');
  const filename = ALLOWED_FILES.test(file.name) ? await call.saveFile('forum', file) : undefined;
  return { form: call.body, filename };
}

const posts = (call: RoleCall, isDescending: boolean) => {
  const topic = findTopic(call, call.params.topicId);
  if (!canSee(call, topic)) throw new HttpError(401, { Message: 'This topic is private.' });
  const offset = numberParam(call, 'offset');
  const sorted = postsOf(call, topic).sort(
    (one, other) => Date.parse(one.dateCreated) - Date.parse(other.dateCreated),
  );
  if (isDescending) sorted.reverse();
  return sorted
    .slice(offset, offset + numberParam(call, 'take'))
    .map((post) => postReply(call, post));
};

export const API = '/api/v1.0';

export const forumRoutes = [
  roleRoute(`GET ${API}/Topic/GetNewestTopicsByAccountId/:accountId/:offset/:take`, (call) =>
    topicPage(call, topicsOf(call, numberParam(call, 'accountId'), 'Topics', 'PrivateTopics')),
  ),
  roleRoute(`GET ${API}/Topic/GetHighestViewedTopicsByAccountId/:accountId/:offset/:take`, (call) =>
    topicPage(
      call,
      topicsOf(call, numberParam(call, 'accountId'), 'Topics', 'PrivateTopics').sort(
        (one, other) => other.views - one.views,
      ),
    ),
  ),
  // Topics in which the user has written, or to which they were invited.
  roleRoute(`GET ${API}/Topic/GetNewestUserTopics/:offset/:take`, (call) =>
    topicPage(
      call,
      topicsOf(call, accountOf(call), 'Topics', 'PrivateTopics').filter(
        (topic) =>
          topic.invited.includes(call.user.Profile.Id) ||
          postsOf(call, topic).some(({ author }) => author === call.user.Profile.Id),
      ),
    ),
  ),
  roleRoute(`GET ${API}/Topic/GetNewestChildTopics/:offset/:take`, (call) =>
    topicPage(
      call,
      topicsOf(call, SCHOOL, 'Topics').filter(({ tags }) => tags.includes('year 5')),
    ),
  ),
  roleRoute(`GET ${API}/Topic/GetChildAnnouncements`, (call) =>
    topicsOf(call, SCHOOL, 'Announcements')
      .filter(({ startDate }) => startDate)
      .map((topic) => topicReply(call, topic)),
  ),
  roleRoute(`GET ${API}/Topic/GetTopicsByAccountIdAndCategory/:accountId/PrivateTopics`, (call) =>
    topicsOf(call, numberParam(call, 'accountId'), 'PrivateTopics').map((topic) =>
      topicReply(call, topic),
    ),
  ),
  roleRoute(`GET ${API}/Topic/GetAnnouncementsByAccountId/:accountId`, (call) =>
    topicsOf(call, numberParam(call, 'accountId'), 'Announcements').map((topic) =>
      topicReply(call, topic),
    ),
  ),
  roleRoute(`GET ${API}/Topic/GetLatestEditedTopicByUserId/:userId/:count/:accountId`, (call) =>
    topicsOf(call, numberParam(call, 'accountId'), 'Topics', 'PrivateTopics')
      .filter((topic) =>
        postsOf(call, topic).some(
          ({ author }) => findForumUser(call, author)?.id === call.params.userId,
        ),
      )
      .slice(0, numberParam(call, 'count'))
      .map((topic) => topicReply(call, topic)),
  ),
  roleRoute(`POST ${API}/Topic/SearchTopic/`, (call) => {
    const input = checkFields(call.body, {
      searchText: is.text,
      accountId: is.number,
      categoryType: is.text,
    });
    const words = input.searchText.toLowerCase();
    return topicsOf(call, input.accountId, 'Topics', 'PrivateTopics')
      .filter(({ name, tags }) => [name, ...tags].join(' ').toLowerCase().includes(words))
      .map((topic) => topicReply(call, topic));
  }),
  roleRoute(`GET ${API}/Topic/GetFullTopicDetailsByTopicId/:topicId`, (call) => {
    const topic = findTopic(call, call.params.topicId);
    if (!canSee(call, topic)) throw new HttpError(401, { Message: 'This topic is private.' });
    return topicReply(call, topic);
  }),
  roleRoute(`POST ${API}/Topic/IncreaseTopicViews/:topicId`, (call) => {
    findTopic(call, call.params.topicId).views += 1;
    return true;
  }),
  roleRoute(`POST ${API}/Topic/CreateTopics/`, createTopic),
  roleRoute(`POST ${API}/Topic/DeleteTopic`, (call) => {
    const input = checkFields(call.body, {
      topicId: is.text,
      accountId: is.number,
      membershipUser_Id: is.text,
    });
    checkAuthor(call, input.membershipUser_Id);
    const topic = findTopic(call, input.topicId);
    if (topic.author !== call.user.Profile.Id && call.role.Name !== 'Administrator') {
      throw new HttpError(403, { Message: 'This topic is not yours.' });
    }
    const { forum } = call.state;
    forum.topics = forum.topics.filter((each) => each !== topic);
    forum.posts = forum.posts.filter((post) => post.topic !== topic.id);
    return true;
  }),
  userRoute(`POST ${API}/UploadedFile/UploadTopicImage`, async (call) => {
    const { form, filename } = await saveUpload(call);
    checkAuthor(call, form.MembershipUser_Id);
    const topic = findTopic(call, String(form.TopicId));
    if (!filename) return FILE_NOT_ALLOWED;
    topic.topicImage = filename;
    return guidFor(filename);
  }),

  roleRoute(`GET ${API}/Post/GetOldestPostsByTopicId/:topicId/:offset/:take/:accountId`, (call) =>
    posts(call, false),
  ),
  roleRoute(`GET ${API}/Post/GetNewestPostsByTopicId/:topicId/:offset/:take`, (call) =>
    posts(call, true),
  ),
  userRoute(`POST ${API}/Post/CreatePost/`, createPost),
  userRoute(`POST ${API}/UploadedFile/UploadPostAttachment`, async (call) => {
    const { form, filename } = await saveUpload(call);
    checkAuthor(call, form.UserId);
    const post = call.state.forum.posts.find((each) => each.id === form.PostId);
    if (!post) throw new HttpError(404, { Message: 'The post does not exist.' });
    if (!filename) return FILE_NOT_ALLOWED;
    const fileId = String(form.Id);
    if (!post.files.some((each) => each.id === fileId)) {
      post.files.push({ id: fileId, filename, fileType: String(form.FileType) });
    }
    return fileId;
  }),
  userRoute(`POST ${API}/Post/DeletePost/`, (call) => {
    const input = checkFields(call.body, {
      postId: is.text,
      accountId: is.number,
      membershipUser_Id: is.text,
    });
    checkAuthor(call, input.membershipUser_Id);
    const { forum } = call.state;
    const post = forum.posts.find((each) => each.id === input.postId);
    if (!post) throw new HttpError(404, { Message: 'The post does not exist.' });
    if (post.author !== call.user.Profile.Id) throw new HttpError(403, { Message: 'Not yours.' });
    forum.posts = forum.posts.filter((each) => each !== post);
    return true;
  }),
  userRoute(`POST ${API}/ReportedPost/CreateReportedPost/`, (call) => {
    const report = checkFields(call.body, {
      accountId: is.number,
      postContent: is.text,
      post_Id: is.text,
      reason: is.text,
      reporter_Id: is.text,
      reportedReason: is.list,
    });
    checkAuthor(call, report.reporter_Id);
    const { reports } = call.state.forum;
    const isKnown = ({ post_Id, reporter_Id }: Record<string, unknown>) =>
      post_Id === report.post_Id && reporter_Id === report.reporter_Id;
    if (reports.some(isKnown)) {
      throw new HttpError(400, { reason: 'You have reported this post already.' });
    }
    reports.push(report);
    return report;
  }),
  roleRoute(`POST ${API}/ReportedPost/GetListProperties/:list`, () =>
    ['Unkind or hurtful', 'Spam', 'Not for children', 'Others'].map((name) => ({
      id: guidFor(name),
      name,
    })),
  ),

  roleRoute(`POST ${API}/User/GetUserProfileByEmail`, (call) => {
    const input = checkFields(call.body, { email: is.text, accountId: is.text });
    const user = call.state.users.find(({ Profile }) => Profile.Email === input.email);
    if (!user) throw new HttpError(404, { Message: 'The user does not exist.' });
    const { topics, posts, suspensions } = call.state.forum;
    return {
      ...forumUser(user),
      createDate: user.Profile.JoinedDate,
      lastLoginDate: now(),
      roles: [{ roleName: roleOf(user) }],
      numberOfPosts: posts.filter(({ author }) => author === user.Profile.Id).length,
      numberOfTopics: topics.filter(({ author }) => author === user.Profile.Id).length,
      suspensionEndTime: suspensions[user.Profile.Id] ?? NO_DATE,
    };
  }),
  userRoute(
    `GET ${API}/SuspendedUser/GetSuspensionTime/:userId/:accountId`,
    ({ state, user }) => state.forum.suspensions[user.Profile.Id] ?? NO_DATE,
  ),
  roleRoute(`GET ${API}/Role/GetRoleByName/:name`, ({ params: { name } }) => ({
    id: guidFor(`role ${name}`),
    roleName: name,
  })),
];
