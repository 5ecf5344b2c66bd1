import {
  fields,
  id,
  inRole,
  Refusal,
  type RoleCall,
  signedIn,
  type UserCall,
  WireFault,
} from '../calls.ts';
import * as is from '../kinds.ts';
import type { StoredPost, StoredTopic, TopicKind } from '../sample/forum.ts';
import { guid, SCHOOL, type User } from '../sample/people.ts';
import { NO_DATE } from './lessons.ts';

const MOST_POSTS_A_MINUTE = 5;
const SUSPENSION_MS = 30 * 60_000;
const BANNED = ['stupid', 'idiot', 'loser', 'moron', 'dumb', 'shut up'];
const EXTENSIONS = /\.(png|jpe?g|gif|mp3|m4a|wav|webm|mp4|mov|pdf|txt|docx?|xlsx?|pptx?)$/i;
const NO_FILE = '00000000-0000-0000-0000-000000000000';

/** The forum has its own ids for users. */
export const forumId = ({ Profile }: User) => guid(`forum user ${Profile.Id}`);
const now = () => new Date().toISOString();
/** Children's accounts (21 to 29) have no forum of their own: they use that of their school. */
export const forumOf = (accountId: number) =>
  accountId > SCHOOL && accountId < 30 ? SCHOOL : accountId;

export const person = (user: User) => ({
  id: forumId(user),
  userName: user.Profile.Email,
  firstName: user.Profile.FirstName,
  lastName: user.Profile.LastName,
  email: user.Profile.Email,
  avatar: user.Profile.ProfileImagePath,
});
export const byId = ({ state }: UserCall, userId: number) => {
  const user = state.users.find(({ Profile }) => Profile.Id === userId);
  return user && person(user);
};
const roleOf = (user: User | undefined) => user?.Accounts[0]?.Groups[0]?.Name ?? 'Guest';

const postsOf = ({ state }: UserCall, topic: StoredTopic) =>
  state.forum.posts.filter((post) => post.topic === topic.id);

const showTopic = (call: UserCall, topic: StoredTopic) => ({
  id: topic.id,
  accountId: topic.accountId,
  name: topic.name,
  category: { name: topic.kind, slug: topic.kind },
  user: byId(call, topic.author),
  users: topic.invited.map((userId) => byId(call, userId)),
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
const showPost = (call: UserCall, { topic, author, ...post }: StoredPost) => ({
  ...post,
  topic_Id: topic,
  user: byId(call, author),
  membershipUser_Id: byId(call, author)?.id,
  role: { roleName: roleOf(call.state.users.find(({ Profile }) => Profile.Id === author)) },
});

const maySee = ({ user }: UserCall, { kind, author, invited }: StoredTopic) =>
  kind !== 'PrivateTopics' || [author, ...invited].includes(user.Profile.Id);

const newestFirst = (one: { editDate: string }, other: { editDate: string }) =>
  Date.parse(other.editDate) - Date.parse(one.editDate);

const topicsOf = (call: UserCall, accountId: number, ...kinds: TopicKind[]) =>
  call.state.forum.topics
    .filter((topic) => topic.accountId === forumOf(accountId) && kinds.includes(topic.kind))
    .filter((topic) => maySee(call, topic))
    .sort(newestFirst);

/** Returns the part of the list that `:offset` and `:take` in the path ask for. */
const page = (call: UserCall, topics: StoredTopic[]) => {
  const offset = id(call, 'offset');
  return {
    topics: topics.slice(offset, offset + id(call, 'take')).map((topic) => showTopic(call, topic)),
  };
};
const accountOf = (call: RoleCall) =>
  call.user.Accounts.find(({ Groups }) => Groups.includes(call.role))?.AccountId ?? SCHOOL;

function topicBy(call: UserCall, topicId: string | undefined) {
  const topic = call.state.forum.topics.find((each) => each.id === topicId);
  if (!topic) throw new Refusal(404, { Message: 'The topic does not exist.' });
  return topic;
}

/** Refuses a request whose author is not the signed-in user. */
export function checkUser({ user }: UserCall, claimed: unknown) {
  if (claimed !== forumId(user))
    throw new WireFault('the forum id is not that of the signed-in user');
}

function checkSuspension({ state, user }: UserCall) {
  const { posts, suspensions } = state.forum;
  const isFresh = ({ author, dateCreated }: StoredPost) =>
    author === user.Profile.Id && Date.now() - Date.parse(dateCreated) < 60_000;
  if (posts.filter(isFresh).length >= MOST_POSTS_A_MINUTE) {
    suspensions[user.Profile.Id] ??= new Date(Date.now() + SUSPENSION_MS).toISOString();
  }
  if (Date.parse(suspensions[user.Profile.Id] ?? '') > Date.now()) {
    throw new Refusal(470, { reason: 'You wrote more than five posts within a minute.' });
  }
}

const bannedIn = (words: string) =>
  BANNED.filter((word) => new RegExp(`\\b${word}\\b`, 'i').test(words));

const draft = {
  id: is.text,
  accountId: is.number,
  membershipUser_Id: is.text,
  pending: is.flag,
  Role_Id: is.optional(is.text),
};

function createTopic(call: RoleCall) {
  const given = fields(call.body, {
    ...draft,
    name: is.text,
    content: is.text,
    tags: is.list,
    categoryType: is.text,
    ignoreAcademicYear: is.flag,
    schoolId: is.number,
  });
  checkUser(call, given.membershipUser_Id);
  const { topics, posts } = call.state.forum;
  const known = topics.find((topic) => topic.id === given.id);
  if (known) return showTopic(call, known);
  checkSuspension(call);
  const found = {
    title: bannedIn(given.name),
    content: bannedIn(given.content),
    tags: given.tags.map(String).filter((tag) => bannedIn(tag).length > 0),
  };
  if (Object.values(found).some(({ length }) => length > 0)) throw new Refusal(400, found);
  if (given.categoryType !== 'Topics' && given.categoryType !== 'PrivateTopics') {
    throw new WireFault('"categoryType" must be "Topics" or "PrivateTopics"');
  }
  const topic: StoredTopic = {
    id: given.id,
    accountId: forumOf(given.accountId),
    kind: given.categoryType,
    name: given.name,
    author: call.user.Profile.Id,
    tags: given.tags.map(String),
    createDate: now(),
    editDate: now(),
    views: 0,
    invited: [],
  };
  topics.push(topic);
  posts.push({
    id: guid(`starter ${given.id}`),
    topic: given.id,
    author: call.user.Profile.Id,
    postContent: given.content,
    dateCreated: now(),
    isTopicStarter: true,
    files: [],
  });
  return showTopic(call, topic);
}

function createPost(call: UserCall) {
  const given = fields(call.body, {
    ...draft,
    topic_Id: is.text,
    postContent: is.text,
    ipAddress: is.text,
    inReplyTo: is.text,
  });
  checkUser(call, given.membershipUser_Id);
  const known = call.state.forum.posts.find((post) => post.id === given.id);
  if (known) return showPost(call, known);
  const topic = topicBy(call, given.topic_Id);
  checkSuspension(call);
  const content = bannedIn(given.postContent);
  if (content.length > 0) throw new Refusal(400, { content });
  const post: StoredPost = {
    id: given.id,
    topic: topic.id,
    author: call.user.Profile.Id,
    postContent: given.postContent,
    dateCreated: now(),
    isTopicStarter: false,
    files: [],
  };
  call.state.forum.posts.push(post);
  topic.editDate = now();
  return showPost(call, post);
}

/** Saves the file of a form. `filename` is undefined if files of this type are not allowed. */
async function upload(call: UserCall) {
  const [file] = call.files;
  if (!file || !is.record(call.body)) throw new WireFault('a form with a file is needed');
  const filename = EXTENSIONS.test(file.name) ? await call.keep('forum', file) : undefined;
  return { form: call.body, filename };
}

const posts = (call: RoleCall, isDescending: boolean) => {
  const topic = topicBy(call, call.params.topicId);
  if (!maySee(call, topic)) throw new Refusal(401, { Message: 'This topic is private.' });
  const offset = id(call, 'offset');
  const sorted = postsOf(call, topic).sort(
    (one, other) => Date.parse(one.dateCreated) - Date.parse(other.dateCreated),
  );
  if (isDescending) sorted.reverse();
  return sorted.slice(offset, offset + id(call, 'take')).map((post) => showPost(call, post));
};

export const API = '/api/v1.0';

export const forumRoutes = [
  inRole(`GET ${API}/Topic/GetNewestTopicsByAccountId/:accountId/:offset/:take`, (call) =>
    page(call, topicsOf(call, id(call, 'accountId'), 'Topics', 'PrivateTopics')),
  ),
  inRole(`GET ${API}/Topic/GetHighestViewedTopicsByAccountId/:accountId/:offset/:take`, (call) =>
    page(
      call,
      topicsOf(call, id(call, 'accountId'), 'Topics', 'PrivateTopics').sort(
        (one, other) => other.views - one.views,
      ),
    ),
  ),
  // Topics in which the user has written, or to which they were invited.
  inRole(`GET ${API}/Topic/GetNewestUserTopics/:offset/:take`, (call) =>
    page(
      call,
      topicsOf(call, accountOf(call), 'Topics', 'PrivateTopics').filter(
        (topic) =>
          topic.invited.includes(call.user.Profile.Id) ||
          postsOf(call, topic).some(({ author }) => author === call.user.Profile.Id),
      ),
    ),
  ),
  inRole(`GET ${API}/Topic/GetNewestChildTopics/:offset/:take`, (call) =>
    page(
      call,
      topicsOf(call, SCHOOL, 'Topics').filter(({ tags }) => tags.includes('year 5')),
    ),
  ),
  inRole(`GET ${API}/Topic/GetChildAnnouncements`, (call) =>
    topicsOf(call, SCHOOL, 'Announcements')
      .filter(({ startDate }) => startDate)
      .map((topic) => showTopic(call, topic)),
  ),
  inRole(`GET ${API}/Topic/GetTopicsByAccountIdAndCategory/:accountId/PrivateTopics`, (call) =>
    topicsOf(call, id(call, 'accountId'), 'PrivateTopics').map((topic) => showTopic(call, topic)),
  ),
  inRole(`GET ${API}/Topic/GetAnnouncementsByAccountId/:accountId`, (call) =>
    topicsOf(call, id(call, 'accountId'), 'Announcements').map((topic) => showTopic(call, topic)),
  ),
  inRole(`GET ${API}/Topic/GetLatestEditedTopicByUserId/:userId/:count/:accountId`, (call) =>
    topicsOf(call, id(call, 'accountId'), 'Topics', 'PrivateTopics')
      .filter((topic) =>
        postsOf(call, topic).some(({ author }) => byId(call, author)?.id === call.params.userId),
      )
      .slice(0, id(call, 'count'))
      .map((topic) => showTopic(call, topic)),
  ),
  inRole(`POST ${API}/Topic/SearchTopic/`, (call) => {
    const wish = fields(call.body, {
      searchText: is.text,
      accountId: is.number,
      categoryType: is.text,
    });
    const words = wish.searchText.toLowerCase();
    return topicsOf(call, wish.accountId, 'Topics', 'PrivateTopics')
      .filter(({ name, tags }) => [name, ...tags].join(' ').toLowerCase().includes(words))
      .map((topic) => showTopic(call, topic));
  }),
  inRole(`GET ${API}/Topic/GetFullTopicDetailsByTopicId/:topicId`, (call) => {
    const topic = topicBy(call, call.params.topicId);
    if (!maySee(call, topic)) throw new Refusal(401, { Message: 'This topic is private.' });
    return showTopic(call, topic);
  }),
  inRole(`POST ${API}/Topic/IncreaseTopicViews/:topicId`, (call) => {
    topicBy(call, call.params.topicId).views += 1;
    return true;
  }),
  inRole(`POST ${API}/Topic/CreateTopics/`, createTopic),
  inRole(`POST ${API}/Topic/DeleteTopic`, (call) => {
    const wish = fields(call.body, {
      topicId: is.text,
      accountId: is.number,
      membershipUser_Id: is.text,
    });
    checkUser(call, wish.membershipUser_Id);
    const topic = topicBy(call, wish.topicId);
    if (topic.author !== call.user.Profile.Id && call.role.Name !== 'Administrator') {
      throw new Refusal(403, { Message: 'This topic is not yours.' });
    }
    const { forum } = call.state;
    forum.topics = forum.topics.filter((each) => each !== topic);
    forum.posts = forum.posts.filter((post) => post.topic !== topic.id);
    return true;
  }),
  signedIn(`POST ${API}/UploadedFile/UploadTopicImage`, async (call) => {
    const { form, filename } = await upload(call);
    checkUser(call, form.MembershipUser_Id);
    const topic = topicBy(call, String(form.TopicId));
    if (!filename) return NO_FILE;
    topic.topicImage = filename;
    return guid(filename);
  }),

  inRole(`GET ${API}/Post/GetOldestPostsByTopicId/:topicId/:offset/:take/:accountId`, (call) =>
    posts(call, false),
  ),
  inRole(`GET ${API}/Post/GetNewestPostsByTopicId/:topicId/:offset/:take`, (call) =>
    posts(call, true),
  ),
  signedIn(`POST ${API}/Post/CreatePost/`, createPost),
  signedIn(`POST ${API}/UploadedFile/UploadPostAttachment`, async (call) => {
    const { form, filename } = await upload(call);
    checkUser(call, form.UserId);
    const post = call.state.forum.posts.find((each) => each.id === form.PostId);
    if (!post) throw new Refusal(404, { Message: 'The post does not exist.' });
    if (!filename) return NO_FILE;
    const fileId = String(form.Id);
    if (!post.files.some((each) => each.id === fileId)) {
      post.files.push({ id: fileId, filename, fileType: String(form.FileType) });
    }
    return fileId;
  }),
  signedIn(`POST ${API}/Post/DeletePost/`, (call) => {
    const wish = fields(call.body, {
      postId: is.text,
      accountId: is.number,
      membershipUser_Id: is.text,
    });
    checkUser(call, wish.membershipUser_Id);
    const { forum } = call.state;
    const post = forum.posts.find((each) => each.id === wish.postId);
    if (!post) throw new Refusal(404, { Message: 'The post does not exist.' });
    if (post.author !== call.user.Profile.Id) throw new Refusal(403, { Message: 'Not yours.' });
    forum.posts = forum.posts.filter((each) => each !== post);
    return true;
  }),
  signedIn(`POST ${API}/ReportedPost/CreateReportedPost/`, (call) => {
    const report = fields(call.body, {
      accountId: is.number,
      postContent: is.text,
      post_Id: is.text,
      reason: is.text,
      reporter_Id: is.text,
      reportedReason: is.list,
    });
    checkUser(call, report.reporter_Id);
    const { reports } = call.state.forum;
    const isKnown = ({ post_Id, reporter_Id }: Record<string, unknown>) =>
      post_Id === report.post_Id && reporter_Id === report.reporter_Id;
    if (reports.some(isKnown)) {
      throw new Refusal(400, { reason: 'You have reported this post already.' });
    }
    reports.push(report);
    return report;
  }),
  inRole(`POST ${API}/ReportedPost/GetListProperties/:list`, () =>
    ['Unkind or hurtful', 'Spam', 'Not for children', 'Others'].map((name) => ({
      id: guid(name),
      name,
    })),
  ),

  inRole(`POST ${API}/User/GetUserProfileByEmail`, (call) => {
    const wish = fields(call.body, { email: is.text, accountId: is.text });
    const user = call.state.users.find(({ Profile }) => Profile.Email === wish.email);
    if (!user) throw new Refusal(404, { Message: 'The user does not exist.' });
    const { topics, posts, suspensions } = call.state.forum;
    return {
      ...person(user),
      createDate: user.Profile.JoinedDate,
      lastLoginDate: now(),
      roles: [{ roleName: roleOf(user) }],
      numberOfPosts: posts.filter(({ author }) => author === user.Profile.Id).length,
      numberOfTopics: topics.filter(({ author }) => author === user.Profile.Id).length,
      suspensionEndTime: suspensions[user.Profile.Id] ?? NO_DATE,
    };
  }),
  signedIn(
    `GET ${API}/SuspendedUser/GetSuspensionTime/:userId/:accountId`,
    ({ state, user }) => state.forum.suspensions[user.Profile.Id] ?? NO_DATE,
  ),
  inRole(`GET ${API}/Role/GetRoleByName/:name`, ({ params: { name } }) => ({
    id: guid(`role ${name}`),
    roleName: name,
  })),
];
