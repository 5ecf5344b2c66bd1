/*
 * Answers the forum requests of the sandbox from the topics, posts, suspensions and reports held
 * in `request.state.forum`. Authors and invited users are stored as numeric profile ids and are
 * turned into user objects with forum ids when a reply is built. The topic lists start from one
 * function that filters by account, kind and visibility and sorts them; the routes then narrow,
 * page and convert the result. Creating a topic or post checks the fields and the author first,
 * then looks for a record with the same id, then tests for suspension and banned words, and stores
 * something only at the end.
 */
import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleRequest,
  roleRoute,
  type UserRequest,
  userRoute,
} from '../routes.ts';
import type { StoredPost, StoredTopic, TopicKind } from '../sample/forum.ts';
import { guidFor, SCHOOL_ACCOUNT_ID, type User } from '../sample/people.ts';
import { NO_DATE } from './lessons.ts';

/**
 * The count is taken before the new post is stored, so five posts in the last minute are accepted
 * and the sixth attempt is refused.
 */
const MAX_POSTS_PER_MINUTE = 5;
const SUSPENSION_MS = 30 * 60_000;
/**
 * Each entry becomes part of a regular expression without escaping, so a new entry must not
 * contain characters such as `.` or `(` unless they are meant as a pattern.
 */
const BANNED_WORDS = ['stupid', 'idiot', 'loser', 'moron', 'dumb', 'shut up'];
/**
 * Looks at the end of the file name in any letter case: `photo.JPG` passes, `photo.jpg.exe` does
 * not. Adding the `g` flag would make `test` remember its position between calls and give changing
 * answers for this shared constant.
 */
const ALLOWED_FILES = /\.(png|jpe?g|gif|mp3|m4a|wav|webm|mp4|mov|pdf|txt|docx?|xlsx?|pptx?)$/i;
/**
 * The upload routes return this in place of a file id when the file type is refused, so the client
 * gets a normal reply and not an HTTP error.
 */
const FILE_NOT_ALLOWED = '00000000-0000-0000-0000-000000000000';

/** The forum has its own ids for users. */
export const forumId = ({ Profile }: User) => guidFor(`forum user ${Profile.Id}`);
const currentDate = () => new Date().toISOString();
/** Returns the id of the account whose forum is used. Children's accounts (21 to 29) use the forum of their school. */
export const forumAccountId = (accountId: number) =>
  accountId > SCHOOL_ACCOUNT_ID && accountId < 30 ? SCHOOL_ACCOUNT_ID : accountId;

export const forumUser = (user: User) => ({
  id: forumId(user),
  userName: user.Profile.Email,
  firstName: user.Profile.FirstName,
  lastName: user.Profile.LastName,
  email: user.Profile.Email,
  avatar: user.Profile.ProfileImagePath,
});
/**
 * Translates a stored profile id into the user object of the replies. The result is undefined for
 * an unknown id, so callers that need one field use `?.`.
 */
export const findForumUser = ({ state }: UserRequest, userId: number) => {
  const user = state.users.find(({ Profile }) => Profile.Id === userId);
  return user && forumUser(user);
};
/**
 * Takes the first group of the first account, whatever role the user is signed in with. A missing
 * user, account or group gives "Guest".
 */
const roleNameOf = (user: User | undefined) => user?.Accounts[0]?.Groups[0]?.Name ?? 'Guest';

/**
 * `filter` builds a new array, which is why `listPosts` may sort and reverse the result without
 * changing the stored order.
 */
const postsOf = ({ state }: UserRequest, topic: StoredTopic) =>
  state.forum.posts.filter((post) => post.topic === topic.id);

/**
 * Joins a topic with its users and posts at the time of the reply, so the counts are not stored
 * anywhere. `numberOfPosts` includes the starter post, and `post_Id` is the id of that starter, or
 * undefined once it has been deleted.
 */
const topicReply = (request: UserRequest, topic: StoredTopic) => ({
  id: topic.id,
  accountId: topic.accountId,
  name: topic.name,
  category: { name: topic.kind, slug: topic.kind },
  user: findForumUser(request, topic.author),
  users: topic.invited.map((userId) => findForumUser(request, userId)),
  tags: topic.tags.map((tag) => ({ tag })),
  createDate: topic.createDate,
  editDate: topic.editDate,
  startDate: topic.startDate,
  endDate: topic.endDate,
  views: topic.views,
  numberOfPosts: postsOf(request, topic).length,
  post_Id: postsOf(request, topic).find(({ isTopicStarter }) => isTopicStarter)?.id,
  topicImage: topic.topicImage,
});
/**
 * Takes `topic` and `author` out of the spread, so the reply has the topic id under `topic_Id` and
 * the forum id of the author in place of the numeric profile id. Other fields of a stored post are
 * passed on as they are.
 */
const postReply = (request: UserRequest, { topic, author, ...post }: StoredPost) => ({
  ...post,
  topic_Id: topic,
  user: findForumUser(request, author),
  membershipUser_Id: findForumUser(request, author)?.id,
  role: { roleName: roleNameOf(request.state.users.find(({ Profile }) => Profile.Id === author)) },
});

/**
 * Topics of the other kinds are visible to everybody. A private topic is visible to its author and
 * the invited users; the role of the user makes no difference.
 */
const canSee = ({ user }: UserRequest, { kind, author, invited }: StoredTopic) =>
  kind !== 'PrivateTopics' || [author, ...invited].includes(user.Profile.Id);

/**
 * A positive result puts `other` first, so later edit dates come first. Equal dates give 0 and
 * keep their stored order, because `sort` is stable.
 */
const newestFirst = (one: { editDate: string }, other: { editDate: string }) =>
  Date.parse(other.editDate) - Date.parse(one.editDate);

/**
 * The common source of the topic lists. It maps the account id first, so a request for account 25
 * gets the topics of the school. The filters create a new array, so the sort leaves the stored
 * topics in their order.
 */
const topicsOf = (request: UserRequest, accountId: number, ...kinds: TopicKind[]) =>
  request.state.forum.topics
    .filter((topic) => topic.accountId === forumAccountId(accountId) && kinds.includes(topic.kind))
    .filter((topic) => canSee(request, topic))
    .sort(newestFirst);

/** Returns the page of the list that the path parameters `:offset` and `:take` select. */
const topicPage = (request: UserRequest, topics: StoredTopic[]) => {
  // The offset counts topics, not pages: offset 20 with take 10 gives the topics at index 20 to
  // 29. An offset past the end gives an empty list.
  const offset = numberParam(request, 'offset');
  return {
    topics: topics
      .slice(offset, offset + numberParam(request, 'take'))
      .map((topic) => topicReply(request, topic)),
  };
};
/**
 * Finds the account through which the user has the current role. `includes` compares object
 * identity, so `request.role` must be the same object as in `Groups`; an equal copy would lead to
 * the school account.
 */
const accountOf = (request: RoleRequest) =>
  request.user.Accounts.find(({ Groups }) => Groups.includes(request.role))?.AccountId ??
  SCHOOL_ACCOUNT_ID;

/**
 * An undefined id matches no topic and ends in the 404 too. Visibility is a separate step:
 * `listPosts` and the route for topic details call `canSee` on the result.
 */
function findTopic(request: UserRequest, topicId: string | undefined) {
  const topic = request.state.forum.topics.find((each) => each.id === topicId);
  if (!topic) throw new HttpError(404, { Message: 'The topic does not exist.' });
  return topic;
}

/** Throws an `InvalidRequest` if the author named in the request is not the signed-in user. */
export function checkAuthor({ user }: UserRequest, authorId: unknown) {
  // The strict comparison allows raw form values to be passed in: a missing value or one of
  // another type is refused like a wrong id.
  if (authorId !== forumId(user))
    throw new InvalidRequest('the forum id is not that of the signed-in user');
}

/**
 * Starts a suspension if the user has written too much, then refuses the request while one is
 * running. It must be called before the new post is stored, or that post would count against its
 * own limit.
 */
function checkSuspension({ state, user }: UserRequest) {
  const { posts, suspensions } = state.forum;
  // The window slides: a post that is exactly 60 seconds old no longer counts. Starter posts of
  // new topics count as well, while deleted posts do not, because they have left the list.
  const isRecent = ({ author, dateCreated }: StoredPost) =>
    author === user.Profile.Id && Date.now() - Date.parse(dateCreated) < 60_000;
  if (posts.filter(isRecent).length >= MAX_POSTS_PER_MINUTE) {
    // `??=` keeps an end time that is already stored, so further attempts during a suspension do
    // not prolong it.
    suspensions[user.Profile.Id] ??= new Date(Date.now() + SUSPENSION_MS).toISOString();
  }
  // Entries are not removed when they run out. The comparison with the current time is what lets
  // the user write again.
  if (Date.parse(suspensions[user.Profile.Id] ?? '') > Date.now()) {
    throw new HttpError(470, { reason: 'You wrote more than five posts within a minute.' });
  }
}

/**
 * Returns the entries of the list that occur in the text, not the passages themselves: "So DUMB!"
 * gives `['dumb']`. The `\b` on both sides demands whole words, so "dumbbell" gives an empty list.
 */
const findBannedWords = (text: string) =>
  BANNED_WORDS.filter((word) => new RegExp(`\\b${word}\\b`, 'i').test(text));

/**
 * Fields that new topics and new posts have in common. `pending` and `Role_Id` are checked for
 * their type but are not stored.
 */
const authorFields = {
  id: is.text,
  accountId: is.number,
  membershipUser_Id: is.text,
  pending: is.boolean,
  Role_Id: is.optional(is.text),
};

/**
 * Creates two records, the topic and its starter post, and answers in the same form as the topic
 * lists. The id comes from the client, while the stored author is taken from the signed-in user.
 */
function createTopic(request: RoleRequest) {
  const input = checkFields(request.body, {
    ...authorFields,
    name: is.text,
    content: is.text,
    tags: is.list,
    categoryType: is.text,
    ignoreAcademicYear: is.boolean,
    schoolId: is.number,
  });
  checkAuthor(request, input.membershipUser_Id);
  const { topics, posts } = request.state.forum;
  // A repeated request with the same id gets the stored topic back. Since this comes before the
  // suspension check, a retry creates no duplicate and can't fail because of the posts written in
  // the meantime.
  const existing = topics.find((topic) => topic.id === input.id);
  if (existing) return topicReply(request, existing);
  checkSuspension(request);
  // For the title and the content the reply lists the banned words, but for tags it lists the
  // whole tags: the tag "dumb joke" is reported as "dumb joke", while the same text in the title
  // gives "dumb".
  const bannedWords = {
    title: findBannedWords(input.name),
    content: findBannedWords(input.content),
    tags: input.tags.map(String).filter((tag) => findBannedWords(tag).length > 0),
  };
  // One bad list is enough to refuse the topic. The reply holds all three lists, with empty ones
  // where nothing was found.
  if (Object.values(bannedWords).some(({ length }) => length > 0))
    throw new HttpError(400, bannedWords);
  // Announcements can't be created here. The check also narrows the type from text to the two
  // values that `kind` accepts below.
  if (input.categoryType !== 'Topics' && input.categoryType !== 'PrivateTopics') {
    throw new InvalidRequest('"categoryType" must be "Topics" or "PrivateTopics"');
  }
  // The account id is mapped as in `topicsOf`. Stored under a child's own account, for example 25,
  // the topic would not be found by any list, because they compare with the mapped id.
  const topic: StoredTopic = {
    id: input.id,
    accountId: forumAccountId(input.accountId),
    kind: input.categoryType,
    name: input.name,
    author: request.user.Profile.Id,
    tags: input.tags.map(String),
    createDate: currentDate(),
    editDate: currentDate(),
    views: 0,
    invited: [],
  };
  topics.push(topic);
  // The text of a topic exists only in this post, as the topic record has no content field.
  // `isTopicStarter` is what `topicReply` searches for to fill `post_Id`.
  posts.push({
    id: guidFor(`starter ${input.id}`),
    topic: input.id,
    author: request.user.Profile.Id,
    postContent: input.content,
    dateCreated: currentDate(),
    isTopicStarter: true,
    files: [],
  });
  return topicReply(request, topic);
}

/**
 * Follows the same order as `createTopic`, with the search for the topic added: a repeated id is
 * answered before a missing topic, a suspension or a banned word can cause an error.
 */
function createPost(request: UserRequest) {
  const input = checkFields(request.body, {
    ...authorFields,
    topic_Id: is.text,
    postContent: is.text,
    ipAddress: is.text,
    inReplyTo: is.text,
  });
  checkAuthor(request, input.membershipUser_Id);
  const existing = request.state.forum.posts.find((post) => post.id === input.id);
  if (existing) return postReply(request, existing);
  const topic = findTopic(request, input.topic_Id);
  checkSuspension(request);
  const bannedWords = findBannedWords(input.postContent);
  if (bannedWords.length > 0) throw new HttpError(400, { content: bannedWords });
  const post: StoredPost = {
    id: input.id,
    topic: topic.id,
    author: request.user.Profile.Id,
    postContent: input.postContent,
    dateCreated: currentDate(),
    isTopicStarter: false,
    files: [],
  };
  request.state.forum.posts.push(post);
  // Moves the topic to the top of the lists, which are sorted by `editDate`.
  topic.editDate = currentDate();
  return postReply(request, post);
}

/** Saves the file of a form. If files of this type are not allowed, `filename` is undefined and nothing is saved. */
async function saveUpload(request: UserRequest) {
  // Takes the first file of the form and ignores others.
  const [file] = request.files;
  if (!file || !is.record(request.body)) throw new InvalidRequest('a form with a file is needed');
  // The name is tested before `saveFile` is called, so a refused file is not written. Callers must
  // handle the undefined `filename`. They also get the form fields unchecked and have to convert
  // or compare them themselves.
  const filename = ALLOWED_FILES.test(file.name)
    ? await request.saveFile('forum', file)
    : undefined;
  return { form: request.body, filename };
}

/**
 * Returns one page of the posts of a topic, oldest or newest first. An unknown topic gives a 404,
 * and a private topic that the user may not see gives a 401.
 */
const listPosts = (request: RoleRequest, isDescending: boolean) => {
  const topic = findTopic(request, request.params.topicId);
  if (!canSee(request, topic)) throw new HttpError(401, { Message: 'This topic is private.' });
  const offset = numberParam(request, 'offset');
  // The whole list is sorted before the page is cut. With posts from 9:00, 10:00 and 11:00, offset
  // 0 and take 2 give 9:00 and 10:00, or 11:00 and 10:00 when descending.
  const sorted = postsOf(request, topic).sort(
    (one, other) => Date.parse(one.dateCreated) - Date.parse(other.dateCreated),
  );
  if (isDescending) sorted.reverse();
  return sorted
    .slice(offset, offset + numberParam(request, 'take'))
    .map((post) => postReply(request, post));
};

export const API = '/api/v1.0';

/**
 * List routes filter the result of `topicsOf` before they cut it, so offset, take and count refer
 * to matching topics only. The route for the most viewed topics sorts a second time; the sort is
 * stable, so topics with equal views stay newest first. A `:userId` in the path for the latest
 * edited topics is a forum id, which is why authors are converted before they are compared.
 */
export const forumRoutes = [
  roleRoute(`GET ${API}/Topic/GetNewestTopicsByAccountId/:accountId/:offset/:take`, (request) =>
    topicPage(
      request,
      topicsOf(request, numberParam(request, 'accountId'), 'Topics', 'PrivateTopics'),
    ),
  ),
  roleRoute(
    `GET ${API}/Topic/GetHighestViewedTopicsByAccountId/:accountId/:offset/:take`,
    (request) =>
      topicPage(
        request,
        topicsOf(request, numberParam(request, 'accountId'), 'Topics', 'PrivateTopics').sort(
          (one, other) => other.views - one.views,
        ),
      ),
  ),
  // Returns the topics to which the user was invited, or in which the user has written.
  roleRoute(`GET ${API}/Topic/GetNewestUserTopics/:offset/:take`, (request) =>
    topicPage(
      request,
      topicsOf(request, accountOf(request), 'Topics', 'PrivateTopics').filter(
        (topic) =>
          topic.invited.includes(request.user.Profile.Id) ||
          postsOf(request, topic).some(({ author }) => author === request.user.Profile.Id),
      ),
    ),
  ),
  roleRoute(`GET ${API}/Topic/GetNewestChildTopics/:offset/:take`, (request) =>
    topicPage(
      request,
      topicsOf(request, SCHOOL_ACCOUNT_ID, 'Topics').filter(({ tags }) => tags.includes('year 5')),
    ),
  ),
  roleRoute(`GET ${API}/Topic/GetChildAnnouncements`, (request) =>
    topicsOf(request, SCHOOL_ACCOUNT_ID, 'Announcements')
      .filter(({ startDate }) => startDate)
      .map((topic) => topicReply(request, topic)),
  ),
  roleRoute(
    `GET ${API}/Topic/GetTopicsByAccountIdAndCategory/:accountId/PrivateTopics`,
    (request) =>
      topicsOf(request, numberParam(request, 'accountId'), 'PrivateTopics').map((topic) =>
        topicReply(request, topic),
      ),
  ),
  roleRoute(`GET ${API}/Topic/GetAnnouncementsByAccountId/:accountId`, (request) =>
    topicsOf(request, numberParam(request, 'accountId'), 'Announcements').map((topic) =>
      topicReply(request, topic),
    ),
  ),
  roleRoute(`GET ${API}/Topic/GetLatestEditedTopicByUserId/:userId/:count/:accountId`, (request) =>
    topicsOf(request, numberParam(request, 'accountId'), 'Topics', 'PrivateTopics')
      .filter((topic) =>
        postsOf(request, topic).some(
          ({ author }) => findForumUser(request, author)?.id === request.params.userId,
        ),
      )
      .slice(0, numberParam(request, 'count'))
      .map((topic) => topicReply(request, topic)),
  ),
  roleRoute(`POST ${API}/Topic/SearchTopic/`, (request) => {
    const input = checkFields(request.body, {
      searchText: is.text,
      accountId: is.number,
      categoryType: is.text,
    });
    const searchText = input.searchText.toLowerCase();
    // Name and tags are joined with spaces and searched as one text, so "bees year" finds a topic
    // named "Bees" whose first tag is "year 5". The text of the posts is not searched.
    return topicsOf(request, input.accountId, 'Topics', 'PrivateTopics')
      .filter(({ name, tags }) => [name, ...tags].join(' ').toLowerCase().includes(searchText))
      .map((topic) => topicReply(request, topic));
  }),
  roleRoute(`GET ${API}/Topic/GetFullTopicDetailsByTopicId/:topicId`, (request) => {
    const topic = findTopic(request, request.params.topicId);
    // A topic fetched by its id does not pass through `topicsOf`, so its visibility has to be
    // tested here.
    if (!canSee(request, topic)) throw new HttpError(401, { Message: 'This topic is private.' });
    return topicReply(request, topic);
  }),
  roleRoute(`POST ${API}/Topic/IncreaseTopicViews/:topicId`, (request) => {
    // Leaves `editDate` alone, so that being read does not move a topic up in the lists sorted by
    // date.
    findTopic(request, request.params.topicId).views += 1;
    return true;
  }),
  roleRoute(`POST ${API}/Topic/CreateTopics/`, createTopic),
  roleRoute(`POST ${API}/Topic/DeleteTopic`, (request) => {
    const input = checkFields(request.body, {
      topicId: is.text,
      accountId: is.number,
      membershipUser_Id: is.text,
    });
    // The id in the body is that of the user who deletes, not that of the author. An administrator
    // therefore sends their own id, even for the topic of somebody else.
    checkAuthor(request, input.membershipUser_Id);
    const topic = findTopic(request, input.topicId);
    if (topic.author !== request.user.Profile.Id && request.role.Name !== 'Administrator') {
      throw new HttpError(403, { Message: 'This topic is not yours.' });
    }
    const { forum } = request.state;
    // Puts a new array into the state. An array taken from `forum` before this line would still
    // contain the topic.
    forum.topics = forum.topics.filter((each) => each !== topic);
    // The posts must go with their topic. Left behind, they would still count in the author's
    // profile and towards the limit per minute.
    forum.posts = forum.posts.filter((post) => post.topic !== topic.id);
    return true;
  }),
  userRoute(`POST ${API}/UploadedFile/UploadTopicImage`, async (request) => {
    const { form, filename } = await saveUpload(request);
    checkAuthor(request, form.MembershipUser_Id);
    // `String` turns a missing field into the text "undefined", which then ends in the 404 of
    // `findTopic` unless a topic has that id.
    const topic = findTopic(request, String(form.TopicId));
    if (!filename) return FILE_NOT_ALLOWED;
    // The topic keeps the name of the saved file, while the client gets an id derived from that
    // name.
    topic.topicImage = filename;
    return guidFor(filename);
  }),

  roleRoute(
    `GET ${API}/Post/GetOldestPostsByTopicId/:topicId/:offset/:take/:accountId`,
    (request) => listPosts(request, false),
  ),
  roleRoute(`GET ${API}/Post/GetNewestPostsByTopicId/:topicId/:offset/:take`, (request) =>
    listPosts(request, true),
  ),
  userRoute(`POST ${API}/Post/CreatePost/`, createPost),
  userRoute(`POST ${API}/UploadedFile/UploadPostAttachment`, async (request) => {
    const { form, filename } = await saveUpload(request);
    checkAuthor(request, form.UserId);
    const post = request.state.forum.posts.find((each) => each.id === form.PostId);
    if (!post) throw new HttpError(404, { Message: 'The post does not exist.' });
    if (!filename) return FILE_NOT_ALLOWED;
    const fileId = String(form.Id);
    // The client chooses the id of the file. A repeated upload with the same id adds no second
    // entry to the post and gets the same reply as the first.
    if (!post.files.some((each) => each.id === fileId)) {
      post.files.push({ id: fileId, filename, fileType: String(form.FileType) });
    }
    return fileId;
  }),
  userRoute(`POST ${API}/Post/DeletePost/`, (request) => {
    const input = checkFields(request.body, {
      postId: is.text,
      accountId: is.number,
      membershipUser_Id: is.text,
    });
    checkAuthor(request, input.membershipUser_Id);
    const { forum } = request.state;
    const post = forum.posts.find((each) => each.id === input.postId);
    if (!post) throw new HttpError(404, { Message: 'The post does not exist.' });
    // Only the author may delete a post. The exception for administrators in `DeleteTopic` does
    // not exist here.
    if (post.author !== request.user.Profile.Id)
      throw new HttpError(403, { Message: 'Not yours.' });
    // Removes the post alone. The topic and its `editDate` stay as they are, even if the post was
    // the starter.
    forum.posts = forum.posts.filter((each) => each !== post);
    return true;
  }),
  userRoute(`POST ${API}/ReportedPost/CreateReportedPost/`, (request) => {
    const report = checkFields(request.body, {
      accountId: is.number,
      postContent: is.text,
      post_Id: is.text,
      reason: is.text,
      reporter_Id: is.text,
      reportedReason: is.list,
    });
    checkAuthor(request, report.reporter_Id);
    const { reports } = request.state.forum;
    // Two reports are the same if the post and the reporter match. Another reason does not make a
    // new report, so a user can report a post once.
    const isSameReport = ({ post_Id, reporter_Id }: Record<string, unknown>) =>
      post_Id === report.post_Id && reporter_Id === report.reporter_Id;
    if (reports.some(isSameReport)) {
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

  roleRoute(`POST ${API}/User/GetUserProfileByEmail`, (request) => {
    // `accountId` is text here, while the other request bodies of the forum have a number.
    const input = checkFields(request.body, { email: is.text, accountId: is.text });
    const user = request.state.users.find(({ Profile }) => Profile.Email === input.email);
    if (!user) throw new HttpError(404, { Message: 'The user does not exist.' });
    const { topics, posts, suspensions } = request.state.forum;
    // `numberOfPosts` includes the starter posts, so a new topic raises both counts.
    // `suspensionEndTime` can lie in the past, because entries stay after they run out; `NO_DATE`
    // stands for a user without an entry.
    return {
      ...forumUser(user),
      createDate: user.Profile.JoinedDate,
      lastLoginDate: currentDate(),
      roles: [{ roleName: roleNameOf(user) }],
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
